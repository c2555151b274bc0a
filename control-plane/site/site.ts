// What the site's addresses and buttons do. Anyone at this machine may use it; no other web page may use it for them.

import { createReadStream } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Branding } from '../../src/device/client'
import { typedCode } from '../codes'
import type { Household } from '../household'
import { PHONE_PAGE } from '../media/relay'
import { isPin } from '../pins'
import { Refusal } from '../refusal'
import type { Televisions } from '../televisions'
import type { Viewers } from '../viewers'
import { type Call, pathValues, readText } from '../web'
import { changesIn } from './changes'
import {
  documentOf,
  formWith,
  lookPage,
  mediaLoginPage,
  type Page,
  pairPage,
  televisionPage,
  televisionsPage,
  viewersPage,
} from './pages'
import { phoneScript } from './phone/script'
import { sourceKey, sourceOf } from './sourceForm'

/** A pasted playlist can be long. */
const MAX_FORM_BYTES = 32 * 1024 * 1024

/** Shown after a form did its work. The address names the line, so no text from an address is ever shown. */
const DONE: ReadonlyMap<string | null, string> = new Map([
  ['paired', 'Your television is connected. It starts by itself.'],
  ['linked', 'Your television is linked to this household.'],
  ['claimed', 'The television is on your account now.'],
  ['removed', 'Removed.'],
  ['saved', 'Saved. Televisions follow within a minute.'],
])

const STALE_CODE = 'No television shows that code. Codes change every ten minutes, so check the screen again.'

/**
 * The request's path is looked up here and never becomes a file path itself, so a new file is
 * served only once it is listed. The file names are relative to this module.
 */
const FILES: Record<string, [file: string, type: string]> = {
  '/site/style.css': ['./style.css', 'text/css; charset=utf-8'],
  '/site/icon.svg': ['./icon.svg', 'image/svg+xml'],
  '/site/display.ttf': ['../../src/assets/fonts/CormorantGaramondLight-Medium.ttf', 'font/ttf'],
  '/site/body.ttf': ['../../src/assets/fonts/FigtreeLight-Regular.ttf', 'font/ttf'],
  '/site/strong.ttf': ['../../src/assets/fonts/FigtreeLight-SemiBold.ttf', 'font/ttf'],
}

/**
 * No script source is given, so the default of 'none' keeps scripts from running on ordinary
 * pages. Styles have to come from the style sheet, as inline ones are blocked too.
 */
const HEADERS = {
  'content-security-policy':
    "default-src 'none'; style-src 'self'; font-src 'self'; img-src 'self'; form-action 'self'; frame-ancestors 'none'; base-uri 'none'",
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'same-origin',
  'cache-control': 'no-store',
}

/** It sends what it sealed, and nothing else: its form leads nowhere. */
const WITH_SCRIPT = {
  ...HEADERS,
  'content-security-policy':
    "default-src 'none'; script-src 'self'; connect-src 'self'; style-src 'self'; font-src 'self'; img-src 'self'; form-action 'none'; frame-ancestors 'none'; base-uri 'none'",
}

/** A page to show, or the address to go on to. */
type Reply = Page | string
/**
 * The values are those of the pattern's placeholders, in their order. For a GET the form is empty.
 * A handler works synchronously; the body has been read before it is called.
 */
type Handler = (values: string[], form: URLSearchParams, said: { done?: string }) => Reply

export type SiteServices = { household: Household; televisions: Televisions; viewers: Viewers }

/**
 * The token is read once, when the site is created, and serves both to fill the forms and to check
 * them. The branding, by contrast, is read from the state at each request.
 */
export function createSite({ household, televisions, viewers }: SiteServices) {
  const { formToken } = household.state
  const form = formWith(formToken)

  // Throwing spares the handlers a check of their own: "answer" turns NotFound into the 404 page.
  function televisionOf(id: string) {
    const television = televisions.byId(id)
    if (!television) throw new NotFound()
    return television
  }

  function home(problem?: string): Page {
    return televisionsPage(form, televisions.listed(), { problem })
  }

  // The first pattern that fits answers. A code is checked before its pairing page is shown, so
  // nobody fills in a form for one that has already changed.
  const pages: [pattern: string, handler: Handler][] = [
    ['/', (_values, _form, said) => televisionsPage(form, televisions.listed(), said)],
    ['/account', (_values, _form, said) => televisionsPage(form, televisions.listed(), said)],
    ['/pair/:code', ([code = '']) => (televisions.shown(code) ? pairPage(form, code) : home(STALE_CODE))],
    ['/televisions/:id', ([id = ''], _form, said) => televisionPage(form, televisionOf(id), undefined, said)],
    ['/viewers', (_values, _form, said) => viewersPage(form, viewers.list(), said)],
    [PHONE_PAGE, () => mediaLoginPage()],
    ['/look', (_values, _form, said) => lookPage(form, household.state.branding, said)],
  ]

  const actions: [pattern: string, handler: Handler][] = [
    [
      '/code',
      (_values, fields) => {
        const code = typedCode(fields.get('code') ?? '')
        const shown = televisions.shown(code)
        if (shown?.purpose === 'pair') return `/pair/${code}`
        // Codes for pairing still need a name and a source, so they go on to a form. Others are
        // accepted at once, and their purpose with "ed" added must be a key of DONE: "link" leads
        // to "/?done=linked".
        return shown && televisions.accept(code) ? `/?done=${shown.purpose}ed` : home(STALE_CODE)
      },
    ],
    [
      '/pair/:code',
      ([code = ''], fields) => {
        // The source is checked before the code is used, so a mistake in the form leaves the code
        // as it was and the person can correct the fields.
        const source = sourceOf(fields)
        if (typeof source === 'string') return pairPage(form, code, fields, source)
        return televisions.pair(code, nameOf(fields.get('name'), 'Television'), source)
          ? '/?done=paired'
          : home(STALE_CODE)
      },
    ],
    [
      '/televisions/:id',
      ([id = ''], fields) => {
        const television = televisionOf(id)
        // An untouched name is missing from the changes, and nameOf falls back to the present one.
        // If a tab still shows "Den" after a rename to "Attic", saving it untouched keeps "Attic".
        const { name } = changesIn(fields)
        televisions.rename(television, nameOf(name, television.name))
        return `/televisions/${id}?done=saved`
      },
    ],
    [
      '/televisions/:id/sources',
      ([id = ''], fields) => {
        const television = televisionOf(id)
        const source = sourceOf(fields)
        if (typeof source === 'string') return televisionPage(form, television, fields, { problem: source })
        televisions.addSource(television, source)
        return `/televisions/${id}?done=saved`
      },
    ],
    [
      '/televisions/:id/sources/:source/remove',
      ([id = '', key]) => {
        const television = televisionOf(id)
        const source = television.sources.find(each => sourceKey(each, television) === key)
        // The list that was open is an old one. The page shows the one of now.
        if (!source) return `/televisions/${id}`
        televisions.removeSource(television, source)
        return `/televisions/${id}?done=saved`
      },
    ],
    [
      '/televisions/:id/remove',
      ([id = '']) => {
        televisions.revoke(televisionOf(id))
        return '/?done=removed'
      },
    ],
    [
      '/viewers',
      (_values, fields) =>
        changed(() => {
          // An empty PIN input is sent as an empty string, which becomes undefined here, meaning
          // no PIN.
          const { name, colour, pin } = Object.fromEntries(fields)
          viewers.add({ name, colour, pin: pin || undefined, kids: fields.has('kids') })
        }),
    ],
    [
      '/viewers/:id',
      ([id = ''], fields) =>
        changed(() => {
          // The form never says it showed a PIN, so an empty input appears here as an empty
          // string. The checks for truth below make that mean "leave the PIN as it is".
          const { name, colour, pinAsk, pin, kids } = changesIn(fields)
          // A form that is refused has changed nothing, the PIN least of all.
          if (pin && !isPin(pin)) throw new Refusal('rejected')
          viewers.edit(id, { name, colour, pinAsk })
          // Three cases: undefined is an untouched box, "on" a newly ticked one, and null one that
          // was ticked and no longer is. A plain check for truth would take the first for the
          // last.
          if (kids !== undefined) viewers.setKids(id, kids !== null)
          if (pin) viewers.setPin(id, pin)
        }),
    ],
    ['/viewers/:id/pin/remove', ([id = '']) => changed(() => viewers.setPin(id, null))],
    ['/viewers/:id/remove', ([id = '']) => changed(() => viewers.remove(id))],
    [
      '/look',
      (_values, fields) => {
        // The answer is a new object, so a refused form leaves the stored look alone. It must be
        // put into the state before saving.
        const branding = changedLook(household.state.branding, fields)
        if (typeof branding === 'string') return lookPage(form, household.state.branding, { problem: branding })
        household.state.branding = branding
        household.save()
        return '/look?done=saved'
      },
    ],
  ]

  // Runs a change to the viewers and answers the page to go on to. A Refusal shows the viewers as
  // they are now with one line for all causes; other errors are passed on.
  function changed(change: () => void): Reply {
    try {
      change()
      return '/viewers?done=saved'
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return viewersPage(form, viewers.list(), { problem: 'A viewer needs a name, and a PIN is four digits.' })
    }
  }

  // Files and the phone's program are answered first and need no token. Then the patterns are
  // tried in order, and what fits none gets the 404 page.
  return async function answer(call: Call): Promise<void> {
    const { method, path, query, request, response } = call
    const file = method === 'GET' ? FILES[path] : undefined
    if (file) {
      response.writeHead(200, { ...HEADERS, 'content-type': file[1], 'cache-control': 'max-age=3600' })
      createReadStream(fileURLToPath(new URL(file[0], import.meta.url))).pipe(response)
      return
    }
    if (method === 'GET' && path === '/site/phone.js') {
      response.writeHead(200, { ...HEADERS, 'content-type': 'text/javascript; charset=utf-8' })
      response.end(await phoneScript())
      return
    }
    // Only a page that names a script gets the policy that allows scripts and requests.
    const send = (status: number, page: Page) => {
      response
        .writeHead(status, { ...(page.script ? WITH_SCRIPT : HEADERS), 'content-type': 'text/html; charset=utf-8' })
        .end(documentOf(page))
    }
    // Methods other than GET and POST have no handlers and so end at the 404 below.
    const handlers = method === 'GET' ? pages : method === 'POST' ? actions : []
    for (const [pattern, handler] of handlers) {
      const values = pathValues(pattern, path)
      if (!values) continue
      const fields = new URLSearchParams(method === 'POST' ? await readText(request, MAX_FORM_BYTES) : '')
      // Checked before any handler runs. The page sent back has the current token in its forms, so
      // trying again from there works.
      if (method === 'POST' && fields.get('token') !== formToken) {
        return send(403, home('This page was open for too long. Please try again.'))
      }
      try {
        const reply = handler(values, fields, { done: DONE.get(query.get('done')) })
        // 303 makes the browser fetch the next address with GET, so reloading it doesn't send the
        // form again.
        if (typeof reply === 'string') response.writeHead(303, { ...HEADERS, location: reply }).end()
        else send(200, reply)
      } catch (error) {
        if (!(error instanceof NotFound)) throw error
        send(404, home('That television is no longer here.'))
      }
      return
    }
    send(404, home('That page is no longer here.'))
  }
}

class NotFound extends Error {}

/**
 * Blank and missing names both give the fallback. The cut at 40 repeats the limit of the inputs,
 * which binds browsers only.
 */
function nameOf(typed: string | null | undefined, fallback: string): string {
  return typed?.trim().slice(0, 40) || fallback
}

/** Answers the look as the form changes it, or the line that says what is wrong with it. */
function changedLook(branding: Branding, fields: URLSearchParams): Branding | string {
  // A logo that is undefined was not touched, while an empty one was cleared and is removed from
  // the look.
  const changes = changesIn(fields)
  const logoUrl = changes.logoUrl?.trim()
  if (logoUrl && !/^https?:\/\/\S+$/i.test(logoUrl)) return 'A logo is the address of a picture, such as https://…'
  const look = { ...branding }
  if (changes.name !== undefined) look.name = nameOf(changes.name, 'Kavri')
  if (logoUrl !== undefined) look.logoUrl = logoUrl || undefined
  for (const field of ['themeMode', 'fontSet', 'iconPreset', 'color'] as const)
    look[field] = changes[field] ?? look[field]
  // Ticking the box alone is enough to set the glow: "glows" has changed, and the colour is taken
  // from the whole form, such as "#a9432c", though it isn't among the changes. Unticking gives
  // undefined, and so does a new colour while the box is empty.
  if (changes.glows !== undefined || changes.secondaryColor) {
    look.secondaryColor = (fields.has('glows') && fields.get('secondaryColor')) || undefined
  }
  return look
}
