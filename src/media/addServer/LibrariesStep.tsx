/*
 * Lets the viewer tick which libraries of a server are shown. The list is null until it has
 * loaded, so the step goes from a waiting line to rows, to a notice that there are none, or to an
 * error with a retry. The ticks live in the session: a row sends a toggle, and its look follows
 * from the step's ticked ids. The focus order is built from the names of the rows and buttons, and
 * each control looks up its place by the same name.
 */
import { type RefObject, useCallback } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { type FocusOrder, useFocusOrder } from '../../ui/glass/focusOrder'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { TextButton } from '../../ui/glass/TextButton'
import { Panel } from '../../ui/rows/Panel'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { MediaLibrary } from '../records'
import { Block, Buttons, ErrorLine, Head } from './layout'
import { useRowStyles } from './rowStyles'
import type { StepProps } from './step'
import { providerName } from './texts'
import { Waiting } from './Waiting'

const SAVE = 'save'
const CANCEL = 'cancel'

export function LibrariesStep({ session, state, step, landing }: StepProps<'libraries'>) {
  const styles = useStyles()
  const { server, libraries, ticked } = step
  // Editing turns Continue into Save and adds Cancel, which calls close and not save.
  const { isEditing } = session
  // An error counts as a failed load only while there is no list. With a list on screen, the error
  // text stands beside the buttons and the save button stays.
  const hasFailed = libraries === null && state.error !== null
  // The names follow the screen from top to bottom, then along the buttons. Libraries 7 and 9 give
  // 'library 7', 'library 9', 'save', 'cancel'.
  const order = useFocusOrder([...(libraries ?? []).map(rowName), SAVE, CANCEL])
  return (
    <Block>
      <Head
        kicker={providerName(server.provider).toUpperCase()}
        title={`Libraries from ${server.name}`}
        titleLines={1}
        lede={`Only the libraries you tick appear in Movies and Series on ${deviceWords.thisDevice}.`}
      />
      <View style={styles.list}>
        {libraries === null && !hasFailed && (
          <Panel>
            <View style={styles.waiting}>
              <Waiting label="Finding libraries" why="Still looking. The server may be slow to answer." />
            </View>
          </Panel>
        )}
        {libraries?.length === 0 && <ErrorLine>This server has no movie or TV libraries yet.</ErrorLine>}
        {libraries !== null && libraries.length > 0 && (
          <Panel>
            <ScrollView style={styles.scroll}>
              {libraries.map((library, index) => (
                <LibraryRow
                  key={library.id}
                  library={library}
                  on={ticked.includes(library.id)}
                  order={order}
                  landing={index === 0 ? landing : undefined}
                  onToggle={id => session.send({ type: 'toggle', id })}
                />
              ))}
            </ScrollView>
          </Panel>
        )}
      </View>
      <Buttons>
        {hasFailed ? (
          <TextButton ref={landing} primary label="Try again" onPress={() => session.send({ type: 'retry' })} />
        ) : (
          <SaveButton
            label={isEditing ? 'Save' : 'Continue'}
            order={order}
            landing={libraries?.length === 0 ? landing : undefined}
            onPress={session.save}
          />
        )}
        {isEditing && <TextButton {...order(CANCEL)} label="Cancel" onPress={session.close} />}
        <ErrorLine>{state.error}</ErrorLine>
      </Buttons>
    </Block>
  )
}

type Place = {
  order: FocusOrder
  /** Given to the one control where the focus starts. */
  landing?: RefObject<View | null>
}

/**
 * Joins two refs into one, because a control takes a single ref while both the focus order and the
 * screen's first focus need its view.
 */
function usePlace(name: string, { order, landing }: Place) {
  const { ref: register, ...neighbours } = order(name)
  // React calls a changed callback ref with null and then with the view again. Memoising avoids
  // that on each render, as long as the order hands back the same ref for a name.
  const ref = useCallback(
    (view: View | null) => {
      register(view)
      // On unmount the view is null, so landing doesn't keep pointing at a control that has gone.
      if (landing) landing.current = view
    },
    [register, landing],
  )
  return { ref, ...neighbours }
}

/**
 * A component of its own because usePlace calls a hook, and the button is drawn in only one
 * branch. Called in that branch directly, the hook would break React's rule of a fixed order of
 * calls. The rows, drawn in a loop, are components for the same reason.
 */
function SaveButton({ label, onPress, ...place }: Place & { label: string; onPress(): void }) {
  return <TextButton {...usePlace(SAVE, place)} primary label={label} onPress={onPress} />
}

type RowProps = Place & { library: MediaLibrary; on: boolean; onToggle(id: string): void }

/**
 * Used both to build the order and to look up a row in it. The prefix keeps a library with the id
 * 'save' apart from the Save button.
 */
const rowName = ({ id }: MediaLibrary) => `library ${id}`

/**
 * Whether the library is shown is told by the spoken label, the checked state, the word and the
 * tick, all from the same flag. Only the words of a hidden row are dimmed.
 */
function LibraryRow({ library, on, onToggle, ...place }: RowProps) {
  const rows = useRowStyles()
  const styles = useStyles()
  const { id, name, kind } = library
  return (
    <GlassPressable
      {...usePlace(rowName(library), place)}
      tone="wash"
      accessibilityLabel={`${name}, ${on ? 'shown' : 'hidden'}`}
      accessibilityState={{ checked: on }}
      style={rows.row}
      onPress={() => onToggle(id)}
    >
      <View style={[rows.words, !on && styles.hidden]}>
        <BrandText numberOfLines={1} style={rows.title}>
          {name}
        </BrandText>
        <BrandText style={rows.line}>{kind === 'movie' ? 'Movies' : 'TV shows'}</BrandText>
      </View>
      <BrandText style={styles.shown}>{on ? 'Shown' : 'Hidden'}</BrandText>
      <View style={styles.box}>{on && <BrandText style={styles.tick}>✓</BrandText>}</View>
    </GlassPressable>
  )
}

/**
 * The scroll area has a maximum height, not a fixed one: a short list takes just the room it
 * needs, and a long one scrolls without pushing the buttons further down.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    list: { marginTop: u(36) },
    scroll: { maxHeight: u(384) },
    waiting: { padding: u(36) },
    hidden: { opacity: 0.55 },
    shown: { color: color.muted, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
    box: {
      width: u(48),
      height: u(48),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(12),
      borderWidth: u(2),
      borderColor: color.outline,
    },
    tick: { color: color.ivory, fontFamily: font.semi, fontSize: u(30), lineHeight: u(40) },
  }),
)
