/*
 * Puts the search button before the settings button in a fragment, so the parent lays them out as
 * its own children and supplies both handlers.
 */
import { SEARCH_KEY } from '../keys'
import { SearchGlyph } from '../search/SearchGlyph'
import { HeaderButton } from './HeaderButton'
import { SettingsButton } from './SettingsButton'

export function HeaderButtons({ onSearch, onOpenSettings }: { onSearch(): void; onOpenSettings(): void }) {
  return (
    <>
      <HeaderButton name={SEARCH_KEY} label="Search" onPress={onSearch}>
        <SearchGlyph />
      </HeaderButton>
      <SettingsButton onPress={onOpenSettings} />
    </>
  )
}
