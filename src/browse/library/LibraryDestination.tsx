/*
 * Stacks the hero over the poster shelves for Movies or Series and feeds both from the same
 * library.view, so that words and posters speak of the same catalogue. A title opens straight
 * through pages.openTitle; a whole shelf needs the destination added, because the shelves report
 * just a row and a key.
 */
import { StyleSheet, View } from 'react-native'
import type { LibraryTab } from '../keys'
import type { CatalogBrowseProps } from '../types'
import type { Pages } from '../usePages'
import { LibraryHero } from './LibraryHero'
import type { Library } from './library'
import { PosterShelves } from './PosterShelves'

type Props = { props: CatalogBrowseProps; library: Library; destination: LibraryTab; width: number; pages: Pages }

export function LibraryDestination({ props, library, destination, width, pages }: Props) {
  return (
    <View style={styles.page}>
      <LibraryHero view={library.view} destination={destination} />
      <PosterShelves
        view={library.view}
        destination={destination}
        loading={props.mediaLoading === true}
        width={width}
        onAddMediaServer={props.onAddMediaServer}
        onOpen={pages.openTitle}
        onShowMore={(row, key) => pages.showMore(destination, row, key)}
      />
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
