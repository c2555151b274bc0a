/*
 * Asks for one text at a time, the address, username or password, and offers a phone as another
 * way to type it. What is typed goes to the session with each change and comes back as the field's
 * value, so this step holds no copy. The keyboard's submit key and Continue both call
 * session.goOn. The phone card follows a store of its own within the same session.
 */
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { QrCode } from '../../device/QrCode'
import { GlassField } from '../../ui/glass/GlassField'
import { TextButton } from '../../ui/glass/TextButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { serverHost } from '../jellyfin/address'
import { Buttons, CardHeading, Columns, ErrorLine, Head } from './layout'
import type { AddServerSession } from './session'
import type { StepProps } from './step'
import { providerName } from './texts'
import { Waiting } from './Waiting'

/**
 * The keys are the step's kinds, and the session's state keeps each typed text under the same
 * name, so one kind picks both the words and the value. Each lede is a function so that they can
 * all be called alike, though only the username's uses the host.
 */
const TEXTS = {
  address: {
    title: 'Your server’s address',
    lede: () => 'On your home network it looks like http://192.168.1.20:8096. A public https:// address works too.',
    label: 'Address',
  },
  username: {
    title: 'Your username',
    lede: (host: string) => `The one you use to sign in to ${host}.`,
    label: 'Username',
  },
  password: {
    title: 'Your password',
    lede: () => 'Used once to sign in. Kavri doesn’t keep it.',
    label: 'Password',
  },
}

/** One text to type; beside it, the way to type all of it on a phone. */
export function FieldStep({ session, state, step, landing }: StepProps<'address' | 'username' | 'password'>) {
  const styles = useStyles()
  // The kind also sets the input: a password is hidden, and an address gets the keyboard for URLs.
  const { kind } = step
  const { title, lede, label } = TEXTS[kind]
  // An address that yields no host gives an empty string here. The host appears only in the
  // username's lede and in the notice about a slow sign-in.
  const host = serverHost(state.address) ?? ''
  return (
    <Columns card={<PhoneCard session={session} />}>
      <Head kicker={providerName(state.provider).toUpperCase()} title={title} lede={lede(host)} />
      <BrandText style={styles.label}>{label}</BrandText>
      <GlassField
        ref={landing}
        label={label}
        value={state[kind]}
        secure={kind === 'password'}
        keyboardType={kind === 'address' ? 'url' : 'default'}
        style={styles.field}
        onChangeText={text => session.send({ type: 'typed', text })}
        onSubmitEditing={session.goOn}
      />
      <ErrorLine apart>{state.error}</ErrorLine>
      <Buttons>
        <TextButton primary label="Continue" onPress={session.goOn} />
        {state.busy && <Waiting label="Signing in" why={`Still signing in. ${host} is slow to answer.`} />}
      </Buttons>
    </Columns>
  )
}

/**
 * Subscribing here and not in FieldStep means that news about the phone link redraws this card
 * alone, not the field being typed in.
 */
function PhoneCard({ session }: { session: AddServerSession }) {
  const styles = useStyles()
  // A url shows the QR code and the waiting line, whatever the notice. A notice without a url
  // takes the place of the texts. With neither, the card says that a link is on its way. The
  // waiting line is keyed by the url, so a new link starts it afresh.
  const { url, notice } = useStore(session.phone)
  return (
    <>
      <CardHeading>OR FINISH ON YOUR PHONE</CardHeading>
      <View style={styles.phone}>
        {url !== null && <QrCode value={url} />}
        <View style={styles.phoneText}>
          {url === null && notice !== null ? (
            <BrandText style={styles.hint}>{notice}</BrandText>
          ) : (
            <>
              <BrandText style={styles.phoneTitle}>
                {url === null ? 'Getting a link for your phone…' : 'Finish on your phone'}
              </BrandText>
              <BrandText style={styles.hint}>Scan with your phone’s camera and type it there instead.</BrandText>
              {url !== null && (
                <Waiting
                  key={url}
                  label="Waiting for your phone…"
                  why="Still waiting. The link on your phone lasts ten minutes."
                />
              )}
            </>
          )}
        </View>
      </View>
    </>
  )
}

/**
 * phoneText takes the width that the QR code leaves, so its lines wrap beside the code.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    label: { marginTop: u(44), color: color.muted, fontFamily: font.medium, fontSize: u(24), lineHeight: u(34) },
    field: { width: u(860), marginTop: u(12) },
    phone: { flexDirection: 'row', alignItems: 'center', gap: u(36), marginTop: u(28) },
    phoneText: { flex: 1, gap: u(16) },
    phoneTitle: { color: color.ivory, fontFamily: font.medium, fontSize: u(30), lineHeight: u(40) },
    hint: { color: color.text, fontFamily: font.body, fontSize: u(26), lineHeight: u(36) },
  }),
)
