/*
 * Lets a profile choose which tabs show, where the app starts and whether the Menu is hidden. The
 * controls draw from `menu`, but a press sends back `changes`, which holds only what this profile
 * set itself. Each edit therefore copies `changes` first, or the profile's other choices would be
 * lost. When `menu.canChange` is false the controls are locked and the row for going back to the
 * defaults is left out.
 */
import { useContext } from 'react'
import { View } from 'react-native'
import { TAB_LABELS } from '../../household/menu'
import { LensBar } from '../../ui/glass/LensBar'
import { keyWords } from '../../ui/keyWords'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { SettingRow } from '../../ui/rows/SettingRow'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import { LastControl } from '../Layers'
import { hiddenTabsAfter, type MenuSection } from './menu'
import type { PaneProps } from './pane'

export function MenuPane({ menu, changes, tabs, onChange, firstRef }: MenuSection & PaneProps) {
  const lastControl = useContext(LastControl)
  const isLocked = !menu.canChange
  // A key counts whatever its value. With `{ hiddenTabs: [] }` no tab is hidden, yet the row that
  // undoes the changes is still offered.
  const hasChanges = Object.keys(changes).length > 0
  return (
    <>
      {isLocked && <PaneText>Set by your provider</PaneText>}
      <Panel>
        {tabs.map((tab, index) => {
          const isShown = menu.tabs.includes(tab)
          // `tabs` lists what this television has, `menu.tabs` what shows. When one tab is left,
          // its switch is locked so that the Menu can't become empty, while the others can still
          // be turned on.
          const isLast = isShown && menu.tabs.length === 1
          return (
            <SwitchRow
              key={tab}
              ref={index === 0 ? firstRef : undefined}
              label={TAB_LABELS[tab]}
              hint={isLast && !isLocked ? 'One tab always shows' : undefined}
              on={isShown}
              locked={isLocked || isLast}
              onPress={() => onChange({ ...changes, hiddenTabs: hiddenTabsAfter(tab, { menu, changes, tabs }) })}
            />
          )
        })}
      </Panel>
      <View
        onFocus={({ target }) => {
          // With every tab there, the row below lies under the edge, and it can't take the focus while the TV starts on Home.
          lastControl.current = target
        }}
      >
        <SettingRow label="Start screen">
          <LensBar
            choices={menu.tabs.map(id => ({
              id,
              label: TAB_LABELS[id],
              accessibilityLabel: `Start on ${TAB_LABELS[id]}`,
            }))}
            chosen={menu.start}
            locked={isLocked}
            onChoose={start => onChange({ ...changes, start })}
          />
        </SettingRow>
      </View>
      <Panel>
        <SwitchRow
          label="Hide the Menu"
          hint={`Open on the Start screen without the tabs. ${keyWords.back} shows them.`}
          on={menu.hidden}
          off={menu.start === 'home'}
          locked={isLocked}
          onPress={() => onChange({ ...changes, hideMenu: !menu.hidden })}
        />
      </Panel>
      {!isLocked && hasChanges && (
        <Panel>
          <ActionRow
            title="Use provider defaults"
            line="Undo this profile's Menu changes"
            onPress={() => {
              // This row goes away with the changes.
              firstRef.current?.requestTVFocus()
              // The focus has already moved to the first tab's switch, while this row was still
              // mounted. The empty object drops all of the profile's changes at once.
              onChange({})
            }}
          />
        </Panel>
      )}
    </>
  )
}
