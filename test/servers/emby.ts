/*
 * Starts the shared media browser server as Emby, passing the options on.
 */
import { type MediaServerOptions, startMediaBrowser } from './media/mediaBrowser'

export const startEmby = (options?: MediaServerOptions) => startMediaBrowser('emby', options)
