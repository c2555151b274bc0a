/** A title of a media server that stays the same over every connection to that server. */
export type MediaItemRef = { serverId: string; itemId: string }

export function titleKey({ serverId, itemId }: MediaItemRef): string {
  return `${serverId}|${itemId}`
}
