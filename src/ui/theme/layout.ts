import { Dimensions } from 'react-native'
import { scaleFor } from './scale'

/** A length on the 1920-wide design grid in the screen's layout units. The window is measured once, at load. */
export const u = scaleFor(Dimensions.get('window').width)
