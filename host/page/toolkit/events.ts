// Events that native modules send to the app. Module fronts emit here.

import DeviceEventEmitter from 'react-native-web/dist/exports/DeviceEventEmitter'

export const deviceEvents: { emit(name: string, event?: unknown): void } = DeviceEventEmitter
