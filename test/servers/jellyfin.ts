/*
 * Starts the shared media browser server as Jellyfin, passing the options on.
 */
import { type MediaServerOptions, startMediaBrowser } from './media/mediaBrowser'

export const startJellyfin = (options?: MediaServerOptions) => startMediaBrowser('jellyfin', options)
