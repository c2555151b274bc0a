// The site's pages. They work without scripts, on a phone held in one hand in front of the television.

import { type Branding, PROFILE_COLOURS, type Profile } from '../../src/device/client'
import { ICON_PRESETS } from '../../src/platform/launcherIcon'
import { characters } from '../../src/ui/theme/initials'
import type { Television } from '../household'
import { type Shown, shownField } from './changes'
import { Html, html } from './html'
import { sourceKey, sourceName } from './sourceForm'

/**
 * Builds the site's pages as escaped markup and changes no data. The page functions turn the
 * household's records into a title, a body and mostly a section, and documentOf puts these into
 * the frame they share and gives the text to send. The pages that post to the server get a FormOf
 * made by formWith, so their forms carry the token. A refused form comes back through the same
 * functions, with the line that says why and, for sources, with what was typed. Smaller helpers
 * draw the groups of fields that more than one page needs.
 */
export type Page = {
  title: string
  body: Html
  section?: 'televisions' | 'viewers' | 'look'
  /** The address of its program, for the one page that can't do without. */
  script?: string
}

/**
 * The first value of each entry is what a page gives as its section. "as const" keeps these values
 * literal, so the compiler can check the comparison with Page's section.
 */
const SECTIONS = [
  ['televisions', '/', 'Televisions'],
  ['viewers', '/viewers', 'Viewers'],
  ['look', '/look', 'Look'],
] as const

/**
 * The title is a plain string and gets escaped here, while the body is Html and goes in as it
 * stands. Only at the end is the markup unwrapped to a string, so nothing may be added to the
 * result by hand without escaping it.
 */
export function documentOf({ title, body, section, script }: Page): string {
  // A comparison that fails gives false, which html leaves out. The attribute has to be wrapped in
  // Html, or its quotes would be escaped and the attribute broken. A page without a section marks
  // no link.
  const links = SECTIONS.map(
    ([id, address, name]) =>
      html`<a href="${address}"${id === section && new Html(' aria-current="page"')}>${name}</a>`,
  )
  // The style sheet, icon and program are all addresses of this site, because the policy that
  // site.ts sends along allows no other origin. An inline script or style here would be blocked by
  // it.
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="color-scheme" content="light dark">
<title>${title} · Kavri</title>
<link rel="stylesheet" href="/site/style.css">
<link rel="icon" href="/site/icon.svg" type="image/svg+xml">
${script && html`<script src="${script}" defer></script>`}
</head>
<body>
<header><a class="brand" href="/"><img src="/site/icon.svg" alt="" width="34" height="34">Kavri</a><nav>${links}</nav></header>
<main>${body}</main>
</body>
</html>`.text
}

/** Every form carries the token that a foreign page can't know. */
export type FormOf = (action: string, fields: Html) => Html

/**
 * Binds the token once, so that the pages can't forget it. site.ts compares the field named
 * "token" with its own before any action runs and answers 403 if they differ, so a form written
 * without this function would be refused.
 */
export function formWith(token: string): FormOf {
  return (action, fields) =>
    html`<form method="post" action="${action}"><input type="hidden" name="token" value="${token}">${fields}</form>`
}

/**
 * The code field takes the focus when the page opens or reports a problem, but not after a
 * success: with said.done set, codeField gets false, and the line about what was done isn't
 * followed by a jump into the field.
 */
export function televisionsPage(form: FormOf, televisions: readonly Television[], said: Said = {}): Page {
  return {
    title: 'Televisions',
    section: 'televisions',
    body: html`
      ${notices(said)}
      <section class="card hero">
        <h1>Connect a television</h1>
        <p>Type the code it shows. It works for ten minutes.</p>
        ${form('/code', codeField(!said.done))}
      </section>
      <h2>Your televisions</h2>
      ${
        televisions.length === 0
          ? html`<p class="quiet">None yet. Turn one on: it starts by showing a code.</p>`
          : html`<ul class="list">${televisions.map(televisionRow)}</ul>`
      }`,
  }
}

/**
 * The argument decides only about the focus; a page that has the field further down passes false.
 * The length limit leaves room beyond the seven characters of "ABC 234", and site.ts passes what
 * was typed through typedCode. The id is fixed, so a page can hold this field once.
 */
function codeField(comesFirst: boolean): Html {
  return html`
    <label for="code">Code on your TV</label>
    <div class="row">
      <input id="code" class="code" name="code" required${comesFirst && new Html(' autofocus')} autocomplete="off" autocapitalize="characters"
        spellcheck="false" maxlength="12" placeholder="ABC 234">
      <button>Continue</button>
    </div>`
}

function televisionRow({ id, name, sources, owner }: Television): Html {
  // Joining an empty list gives an empty string, which counts as false, so "||" supplies the line
  // for a television without sources. A demo and a pasted playlist give "Kavri demo, Playlist".
  const plays = sources.map(sourceName).join(', ') || 'Nothing to play yet'
  return html`<li><a href="/televisions/${id}"><strong>${name}</strong>
    <span>${plays}${owner === 'provider' && ' · from your provider'}</span></a></li>`
}

/**
 * On the first visit "filled" is empty and the name starts as "Living room". After a refused
 * source it holds the posted fields, and "??" then keeps even a name that was left blank. The code
 * travels in the form's address, so a second try is for the same television.
 */
export function pairPage(form: FormOf, code: string, filled = new URLSearchParams(), problem?: string): Page {
  return {
    title: 'Connect a television',
    section: 'televisions',
    body: html`
      ${notices({ problem })}
      <section class="card">
        <h1>What should it play?</h1>
        ${form(
          `/pair/${code}`,
          html`
          <label for="name">Name of this television</label>
          <input id="name" name="name" required maxlength="40" value="${filled.get('name') ?? 'Living room'}">
          ${sourceFields(filled)}
          <button>Connect television</button>`,
        )}
      </section>`,
  }
}

/**
 * "filled" has something in it only when an added source was refused; "said" then carries the
 * reason. Both are left out or empty on an ordinary visit.
 */
export function televisionPage(
  form: FormOf,
  television: Television,
  filled = new URLSearchParams(),
  said: Said = {},
): Page {
  const path = `/televisions/${television.id}`
  // Each source has a form of its own, addressed by its key and not by its place in the list. In a
  // tab that is out of date, "the second one" could by now be another source; a key that no longer
  // fits just matches nothing.
  const sources = television.sources.map(
    source =>
      html`<li>${form(
        `${path}/sources/${sourceKey(source, television)}/remove`,
        html`<span>${sourceName(source)}</span><button class="plain">Remove</button>`,
      )}</li>`,
  )
  // The part for adding opens by itself if "plays" was posted, since a refused form would
  // otherwise be folded away under its error. The name form also sends the name it showed, so
  // site.ts can tell an edit from an old value. The code field appears while the television isn't
  // linked or belongs to the provider.
  return {
    title: television.name,
    section: 'televisions',
    body: html`
      ${notices(said)}
      <h1>${television.name}</h1>
      <section class="card">
        <h2>Plays</h2>
        ${sources.length > 0 ? html`<ul class="list inline">${sources}</ul>` : html`<p class="quiet">Nothing yet.</p>`}
        <details${filled.has('plays') && new Html(' open')}><summary>Add something to play</summary>
          ${form(`${path}/sources`, html`${sourceFields(filled)}<button>Add</button>`)}
        </details>
      </section>
      <section class="card">
        ${form(
          path,
          html`${shownField({ name: television.name })}
          <label for="name">Name of this television</label>
          <div class="row"><input id="name" name="name" required maxlength="40" value="${television.name}">
          <button>Save</button></div>`,
        )}
      </section>
      ${
        (!television.linked || television.owner === 'provider') &&
        html`<section class="card">
          <h2>Your account</h2>
          <p>Type the code that it shows in Settings, under “This TV”.</p>
          ${form('/code', codeField(false))}
        </section>`
      }
      <section class="card">
        <h2>Remove</h2>
        <p>It stops playing at once and shows a new code.</p>
        ${form(`${path}/remove`, html`<button class="danger">Remove this television</button>`)}
      </section>`,
  }
}

/**
 * Shared by pairing and by adding a source. The field names and the values of "plays" are the ones
 * sourceOf in sourceForm.ts reads, so the two must change together.
 */
function sourceFields(filled: URLSearchParams): Html {
  const chosen = filled.get('plays') ?? 'demo'
  // The radio buttons share one name, so one kind is sent. The text fields of the other kinds are
  // sent as well, but sourceOf reads just those of the chosen kind. A choice without fields leaves
  // the inner box out.
  const choice = (kind: string, name: string, line: string, fields?: Html) => html`
    <div class="choice">
      <label><input type="radio" name="plays" value="${kind}"${kind === chosen && new Html(' checked')}>
        <strong>${name}</strong><span>${line}</span></label>
      ${fields && html`<div class="fields">${fields}</div>`}
    </div>`
  // After a refusal the address and user name are filled in again, but the password is not put
  // back into the markup and has to be typed again. A field that wasn't posted is null, which html
  // turns into nothing.
  return html`<fieldset><legend>Plays</legend>
    ${choice('demo', 'Kavri demo', 'Made-up channels, films and series, to look around.')}
    ${choice(
      'm3u',
      'Playlist',
      'The M3U address from your provider, or the list itself.',
      html`<label for="playlist">Address or text</label>
      <textarea id="playlist" name="playlist" rows="3" spellcheck="false"
        placeholder="https://…">${filled.get('playlist')}</textarea>`,
    )}
    ${choice(
      'xtream',
      'Xtream login',
      'A server address with a user name and a password.',
      html`<label for="server">Server address</label>
      <input id="server" name="server" inputmode="url" autocapitalize="none" spellcheck="false"
        placeholder="http://tv.example.com:8080" value="${filled.get('server')}">
      <label for="username">User name</label>
      <input id="username" name="username" autocomplete="off" autocapitalize="none" spellcheck="false"
        value="${filled.get('username')}">
      <label for="password">Password</label>
      <input id="password" name="password" type="password" autocomplete="off">`,
    )}
  </fieldset>`
}

/**
 * The suggested colour goes by the number of viewers, and the remainder keeps the index within the
 * list: with as many viewers as colours it is 0, and the first colour comes round again.
 */
export function viewersPage(form: FormOf, viewers: readonly Profile[], said: Said = {}): Page {
  // On the television people find themselves by their colour.
  const nextColour = PROFILE_COLOURS[viewers.length % PROFILE_COLOURS.length]
  // The button that removes a viewer is there only while there is more than one, so the page
  // offers no way to remove the last. The one for the PIN needs a PIN to be set. A name without
  // characters leaves the face blank, as the optional chaining gives undefined.
  return {
    title: 'Viewers',
    section: 'viewers',
    body: html`
      ${notices(said)}
      <h1>Who watches</h1>
      ${viewers.map(
        viewer => html`<details class="card viewer">
          <summary><i class="face ${viewer.colour ?? 'slate'}">${characters(viewer.name)[0]?.toUpperCase()}</i>
            <strong>${viewer.name}</strong>
            <span>${[viewer.kids && 'Kids', viewer.pinSet && 'PIN set'].filter(Boolean).join(' · ')}</span></summary>
          ${form(`/viewers/${viewer.id}`, html`${viewerFields(viewer)}<button>Save</button>`)}
          ${viewer.pinSet && form(`/viewers/${viewer.id}/pin/remove`, html`<button class="plain">Remove the PIN</button>`)}
          ${
            viewers.length > 1 &&
            form(`/viewers/${viewer.id}/remove`, html`<button class="plain danger">Remove ${viewer.name}</button>`)
          }
        </details>`,
      )}
      <details class="card"><summary><strong>Add someone</strong></summary>
        ${form('/viewers', html`${viewerFields(undefined, nextColour)}<button>Add</button>`)}
      </details>`,
  }
}

/**
 * With a viewer this draws the fields for editing, without one those for adding. The page repeats
 * these fields for each viewer, so the key goes into the ids; otherwise a label would lead to the
 * first viewer's input.
 */
function viewerFields(viewer?: Profile, colour = viewer?.colour ?? 'sage'): Html {
  const key = viewer?.id ?? 'new'
  // Has to equal what the browser sends back untouched, or changesIn reports a change nobody made.
  // So "kids" is "on" when ticked and missing when not; an empty string would differ from the null
  // of an unticked box. A viewer without a colour has "sage" both here and in the form, so saving
  // doesn't store it.
  const shown: Shown = {
    name: viewer?.name ?? '',
    colour,
    pinAsk: viewer?.pinAsk ?? 'open',
    ...(viewer?.kids && { kids: 'on' }),
  }
  // Only an existing viewer's form says what it showed, because adding takes the fields as they
  // are. The PIN can't be shown, so its input starts empty, and site.ts takes an empty one as
  // "leave it". When the PIN is asked can be chosen only once the viewer exists.
  return html`
    ${viewer && shownField(shown)}
    <label for="name-${key}">Name</label>
    <input id="name-${key}" name="name" required maxlength="40" value="${shown.name}">
    <fieldset class="faces"><legend>Colour</legend>
      ${PROFILE_COLOURS.map(
        choice => html`<label title="${choice}"><input type="radio" name="colour" value="${choice}"
          aria-label="${choice}"${choice === shown.colour && new Html(' checked')}>
          <i class="face ${choice}"></i></label>`,
      )}
    </fieldset>
    <label for="pin-${key}">${viewer?.pinSet ? 'New PIN' : 'PIN'} <span>four digits, or leave it empty</span></label>
    <input id="pin-${key}" name="pin" type="password" inputmode="numeric" pattern="[0-9]{4}" maxlength="4"
      autocomplete="new-password">
    ${
      viewer &&
      html`<label for="ask-${key}">The PIN is asked</label>
      <select id="ask-${key}" name="pinAsk">${options(shown.pinAsk, [
        ['open', 'to watch as this viewer'],
        ['locked', 'for locked channels only'],
      ])}</select>`
    }
    <label class="check"><input type="checkbox" name="kids"${shown.kids && new Html(' checked')}>
      A child: no adult content, ever</label>`
}

/**
 * The defaults stand in for settings that were never made and are shown like real ones, but saving
 * the page untouched doesn't turn them into settings.
 */
export function lookPage(form: FormOf, branding: Branding, said: Said = {}): Page {
  // The inputs and the hidden field are both filled from this one object. If no accent is set,
  // both say "#e8785a", changesIn finds no difference, and the accent stays unset. A colour input
  // can't be empty, so "glows" is what tells whether there is a second colour.
  const shown: Shown = {
    name: branding.name ?? '',
    logoUrl: branding.logoUrl ?? '',
    themeMode: branding.themeMode ?? 'dark',
    fontSet: branding.fontSet ?? 'cinematic',
    iconPreset: branding.iconPreset ?? 'ember-carbon',
    color: branding.color ?? '#e8785a',
    secondaryColor: branding.secondaryColor ?? '#a9432c',
    ...(branding.secondaryColor && { glows: 'on' }),
  }
  // The name isn't required here: clearing it is a way back to the default name, which nameOf in
  // site.ts fills in. The icons come from ICON_PRESETS, so a new preset appears without a change
  // here.
  return {
    title: 'Look',
    section: 'look',
    body: html`
      ${notices(said)}
      <h1>How your televisions look</h1>
      <section class="card">${form(
        '/look',
        html`${shownField(shown)}
        <label for="name">Name</label>
        <input id="name" name="name" maxlength="40" value="${shown.name}">
        <label for="logo">Logo <span>address of a picture</span></label>
        <input id="logo" name="logoUrl" inputmode="url" spellcheck="false" placeholder="https://…"
          value="${shown.logoUrl}">
        <div class="pair">
          <div><label for="mode">Mode</label><select id="mode" name="themeMode">${options(shown.themeMode, [
            ['dark', 'Dark'],
            ['light', 'Light'],
          ])}</select></div>
          <div><label for="fonts">Letters</label><select id="fonts" name="fontSet">${options(shown.fontSet, [
            ['cinematic', 'Cinematic'],
            ['modern', 'Modern'],
            ['classic', 'Classic'],
          ])}</select></div>
        </div>
        <div class="pair">
          <div><label for="accent">Accent</label>
            <input id="accent" type="color" name="color" value="${shown.color}"></div>
          <div><label for="glow">Glow</label>
            <input id="glow" type="color" name="secondaryColor" value="${shown.secondaryColor}">
            <label class="check"><input type="checkbox" name="glows"${shown.glows && new Html(' checked')}>
              Show it</label></div>
        </div>
        <label for="icon">Icon on the TV's home screen</label>
        <select id="icon" name="iconPreset">${options(
          shown.iconPreset,
          ICON_PRESETS.map(preset => [preset.id, preset.name]),
        )}</select>
        <button>Save</button>`,
      )}</section>`,
  }
}

/** Fills in a television's login for a media server. The fields have no names: without its program nothing is sent. */
export function mediaLoginPage(): Page {
  // phone/page.ts finds the notice, the inputs and the checked provider by the ids and names used
  // here, and throws if one is missing. It takes the first form on the page. The form stays hidden
  // until the program has read a valid scan, and setting "script" is what makes site.ts send the
  // policy that lets it run.
  return {
    title: 'Add a media server',
    script: '/site/phone.js',
    body: html`
      <p id="notice" class="notice" role="status" hidden></p>
      <noscript><p class="notice problem">This page seals your password on the phone, for which it needs JavaScript.</p></noscript>
      <form class="card" hidden>
        <h1>Add a media server</h1>
        <p>Your TV signs in with this. It is sealed on your phone, and only your TV can open it.</p>
        <div class="pair">
          <label class="check"><input type="radio" name="provider" value="jellyfin" checked> Jellyfin</label>
          <label class="check"><input type="radio" name="provider" value="emby"> Emby</label>
        </div>
        <label for="address">Server address</label>
        <input id="address" inputmode="url" autocapitalize="none" spellcheck="false" placeholder="http://192.168.1.20:8096">
        <label for="username">User name</label>
        <input id="username" autocomplete="off" autocapitalize="none" spellcheck="false">
        <label for="password">Password</label>
        <input id="password" type="password" autocomplete="off">
        <button>Send to your TV</button>
      </form>`,
  }
}

/**
 * Both are optional, and an empty object shows nothing. On a visit, "done" comes from a fixed list
 * in site.ts, and an unknown word there gives undefined.
 */
export type Said = { done?: string; problem?: string }

/**
 * The roles matter to screen readers: "status" waits for a pause, while "alert" interrupts, as a
 * refused form should.
 */
function notices({ done, problem }: Said): Html {
  return html`${done && html`<p class="notice" role="status">${done}</p>`}
    ${problem && html`<p class="notice problem" role="alert">${problem}</p>`}`
}

/**
 * The chosen value should be among those listed. If none matches, the browser selects the first
 * option by itself, and a form that says what it showed would then send that option as a change.
 */
function options(chosen: string | undefined, all: readonly (readonly [value: string, name: string])[]): Html[] {
  return all.map(
    ([value, name]) => html`<option value="${value}"${value === chosen && new Html(' selected')}>${name}</option>`,
  )
}
