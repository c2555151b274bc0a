/** What the banner tells after a step to another channel. */
export type SurfBannerInfo = {
  channelName: string
  channelLogo?: string
  /** From 1, in the category. */
  channelNumber?: number
  categoryName?: string
  badge?: 'Previous channel'
  /** Tells two banners for the same channel apart. */
  token: number
}
