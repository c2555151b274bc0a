/*
 * Shows a small sign-in form with three controlled fields. `useFocusOrder` gets the field names in
 * order, and the props it returns for each name are spread onto that field. What is typed stays in
 * local state and goes nowhere else.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFocusOrder } from '../../../../src/ui/glass/focusOrder'
import { GlassField } from '../../../../src/ui/glass/GlassField'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

/**
 * `name` ties a field to its place in the focus order and is its key, so names must differ. The
 * empty username shows a field with nothing typed.
 */
const FIELDS = [
  { name: 'server', label: 'Server address', text: 'http://television.example:8080' },
  { name: 'username', label: 'Username', text: '' },
  { name: 'password', label: 'Password', text: 'secret', secure: true },
]

/** A form: OK on a field opens the system keyboard. */
export function Fields() {
  const { muted } = useTheme()
  const order = useFocusOrder(FIELDS.map(field => field.name))
  // One text per field, matched to `FIELDS` by index. Typing in the username, index 1, builds a
  // new array with entry 1 replaced and entries 0 and 2 carried over.
  const [texts, setTexts] = useState(() => FIELDS.map(field => field.text))
  return (
    <View style={styles.form}>
      {FIELDS.map(({ name, label, secure }, index) => (
        <View key={name} style={styles.field}>
          <BrandText style={[styles.label, { color: muted }]}>{label}</BrandText>
          <GlassField
            {...order(name)}
            label={label}
            secure={secure}
            value={texts[index] ?? ''}
            onChangeText={text => setTexts(old => old.map((each, at) => (at === index ? text : each)))}
          />
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  form: { width: u(760), gap: u(24) },
  field: { gap: u(10) },
  label: { fontFamily: font.medium, fontSize: u(22) },
})
