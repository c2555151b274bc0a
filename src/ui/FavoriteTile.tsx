import type { ReactNode } from 'react'

export type FavoriteTileProps = { name?: string; onRemove?(): void; children?: ReactNode }

/** A favourite's tile. With a remote a favourite is removed from its title page, so nothing is added to it here. */
export function FavoriteTile({ children }: FavoriteTileProps) {
  return children
}
