/*
 * Registers the app, wrapped by telemetry, as the root component named Player.
 */
import { AppRegistry } from 'react-native'
import { telemetry } from '../telemetry/telemetry'
import { App } from './App'

const Root = telemetry.wrap(App)

AppRegistry.registerComponent('Player', () => Root)
