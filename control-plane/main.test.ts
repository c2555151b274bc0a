/*
 * Runs the whole control plane over HTTP on this machine and works it from both ends: as a
 * television, through the app's own device client, and as a browser, by fetching the site's pages
 * and sending their forms. Most tests follow one path: a television opens a session, its code is
 * typed at the site, and the outcome is read back through bootstrap. The data folder, the running
 * plane and the clock are shared variables, set afresh before each test, so no household leaks
 * into the next. Time stands still unless a test adds to the clock, which makes limits exact to
 * the millisecond.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { createDeviceClient } from '../src/device/client'
import { createDeviceSecretStore } from '../src/device/secretStore'
import { type ControlPlane, startControlPlane } from './main'

let dataFolder: string
let plane: ControlPlane
/**
 * Milliseconds on the server's clock. The plane gets a function that reads this variable, so
 * adding to it moves the time of a plane that is already running.
 */
let now: number

beforeEach(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'kavri-control-plane-'))
  now = Date.UTC(2026, 0, 1)
  plane = await start()
})
afterEach(async () => {
  // Closes whichever plane is current, which after a restart inside a test is the second one. Only
  // then is the folder that it writes to removed.
  await plane.close()
  rmSync(dataFolder, { recursive: true })
})

/**
 * Can be called again on the same folder, which is how a restart is played. No port is given, so
 * each start takes a free one and the address may differ.
 */
const start = () => startControlPlane({ dataFolder, now: () => now })

/** A television with a secret of its own, as the app builds it. */
function television(digit = 'a') {
  // The stored secret is one character repeated 64 times, so two clients built with the same digit
  // are the same television to the server, and 'a' and 'b' are strangers. Drawing a new secret is
  // made to fail, so a test can't pass with any secret but the stored one.
  const store = { read: async () => JSON.stringify(digit.repeat(64)), write: async () => {} }
  const secrets = createDeviceSecretStore({ store, random: () => Promise.reject() })
  // The address is read at this moment. A client built before a restart still points at the old
  // plane.
  return createDeviceClient(plane.address, { secrets })
}

/** Fills in a form of the site as a browser does. */
async function submit(action: string, fields: Record<string, string> = {}): Promise<{ status: number; page: string }> {
  const home = await (await fetch(plane.address)).text()
  // The token is picked out of the home page, as the site expects it back with a form. If none is
  // found an empty one is sent, and the site's answer shows the failure.
  const token = /name="token" value="(\w+)"/.exec(home)?.[1] ?? ''
  const body = new URLSearchParams({ token, ...fields })
  const response = await fetch(`${plane.address}${action}`, { method: 'POST', body })
  return { status: response.status, page: await response.text() }
}

/** A page of the site in a tab. What is sent from there, however late, are the fields as it showed them and the changes. */
async function openTab(path: string) {
  const page = await (await fetch(plane.address + path)).text()
  // The s flag lets a form span several lines, and the lazy group ends at the first closing tag,
  // so each match holds one form. The forms are kept as they were when the tab opened; later
  // submits don't read the page again.
  const forms = [...page.matchAll(/<form method="post" action="([^"]+)">(.*?)<\/form>/gs)]
  return (form: RegExp, changes: Record<string, string> = {}) => {
    const [, action = '', fields = ''] = forms.find(([text]) => form.test(text)) ?? []
    // The hidden field holds the form's first values as a query string, in which the page writes
    // each & as an entity. It has to be turned back before the string can be split into fields.
    const shown = /name="shown" value="([^"]*)"/.exec(fields)?.[1]?.replaceAll('&#38;', '&') ?? ''
    // Later entries win, so the changes override the values shown. With shown
    // "name=Home&colour=sage" and the change colour plum, the name goes out as Home and the colour
    // as plum, while shown itself still says sage. The server can tell from this that only the
    // colour was touched.
    return submit(action, { shown, ...Object.fromEntries(new URLSearchParams(shown)), ...changes })
  }
}

/**
 * Carries a new television through the whole pairing, by default with secret 'a' and the demo
 * source. Tests that need a second television pass another digit.
 */
async function paired(digit?: string, plays: Record<string, string> = { plays: 'demo' }) {
  const client = television(digit)
  const { deviceId, code } = await client.createSession()
  await submit(`/pair/${code}`, { name: 'Den', ...plays })
  return { client, deviceId }
}

describe('a release of the app', () => {
  test('is offered to older televisions that no store updates, as the package says itself', async () => {
    const { client, deviceId } = await paired()
    // An inactive television gives a text of its own, so that undefined can only mean that no
    // update was offered.
    const offerTo = async (app: string, version: number) => {
      const bootstrap = await client.bootstrap(deviceId, { app, version })
      return bootstrap.status === 'active' ? bootstrap.appUpdate : 'not active'
    }
    // The release folder doesn't exist yet, which has to mean no offer and not a failure.
    expect(await offerTo('android-sideload', 1)).toBeUndefined()
    // Not a real package: the version comes from the JSON in its first line. The remainder is
    // there so that the checksum and the download are compared over the whole file.
    const bytes = '{"versionCode":7,"versionName":"0.7.0"}\nand the rest'
    mkdirSync(join(dataFolder, 'release'))
    writeFileSync(join(dataFolder, 'release/kavri.apk'), bytes)
    writeFileSync(join(dataFolder, 'release/notes.txt'), 'Faster.\n')
    // Version 6 is older than 7, so the offer comes, from files that were added while the plane
    // was running. The line break at the end of the notes is gone.
    expect(await offerTo('android-sideload', 6)).toEqual({
      versionCode: 7,
      versionName: '0.7.0',
      notes: 'Faster.',
      url: `${plane.address}/apk`,
      sha256: createHash('sha256').update(bytes).digest('hex'),
    })
    expect(await (await fetch(`${plane.address}/apk`)).text()).toBe(bytes)
    // Version 7 is no older than the release, and the store's build gets no offer even at version
    // 6.
    expect([await offerTo('android-sideload', 7), await offerTo('play-store', 6)]).toEqual([undefined, undefined])
  })
})

describe('pairing at the site', () => {
  test('a typed code brings the television its household and what it plays', async () => {
    const client = television()
    const session = await client.createSession()
    // A code lasts 600,000 ms, ten minutes, counted on the server's clock.
    expect(session).toMatchObject({ serverTime: now, expiresAt: now + 600_000 })
    expect(await client.bootstrap(session.deviceId)).toEqual({ status: 'unpaired' })

    // A blank and small letters, as a person might type it. typedCode undoes both: "ABC def"
    // becomes "ABCDEF".
    const typed = `${session.code.slice(0, 3)} ${session.code.slice(3).toLowerCase()}`
    // Typing the code only leads to the question of what to play. The television becomes active
    // with the second form.
    expect((await submit('/code', { code: typed })).page).toContain('What should it play?')
    const login = { plays: 'xtream', server: 'tv.example:8080/', username: 'ann', password: 'p&"ss' }
    expect((await submit(`/pair/${session.code}`, { name: 'Den', ...login })).page).toContain('is connected')

    expect(await client.bootstrap(session.deviceId)).toMatchObject({
      status: 'active',
      assignedSources: [{ kind: 'xtream', baseUrl: 'http://tv.example:8080', username: 'ann', password: 'p&"ss' }],
      profiles: [{ name: 'Home', kids: false, pinSet: false }],
      owner: { kind: 'account' },
      secretLinked: true,
    })
  })

  test('a code that ran out finds nothing, and a half-filled form keeps what was typed', async () => {
    const { code } = await television().createSession()
    // No password is sent, so the form comes back. The user name would close its attribute and
    // open a tag if the page repeated it unescaped.
    const half = await submit(`/pair/${code}`, { plays: 'xtream', server: 'http://tv.example', username: '"><b>' })
    expect(half.page).toContain('Both are needed')
    expect(half.page).toContain('value="&#34;&#62;&#60;b&#62;"')
    // This lands exactly on expiresAt, so a code is already dead at that instant and not a
    // millisecond later.
    now += 600_000
    expect((await submit('/code', { code })).page).toContain('No television shows that code')
  })

  test('a removed television hears that it was removed, one that left is unknown', async () => {
    const { client, deviceId } = await paired()
    await submit(`/televisions/${deviceId}/remove`)
    // Removing at the site keeps a record of the television, so it can be told. The record goes
    // when the television itself unlinks, which a revoked one may still do; from then on its id is
    // unknown.
    expect(await client.bootstrap(deviceId)).toEqual({ status: 'revoked' })
    await client.unlink(deviceId)
    await expect(client.bootstrap(deviceId)).rejects.toMatchObject({ kind: 'unknown-device', status: 404 })
  })

  test('everything is still there after a restart, and nothing of it can be read on disk', async () => {
    const { client, deviceId } = await paired('a', {
      plays: 'm3u',
      playlist: 'http://tv.example/list?password=hunter2',
    })
    const before = await client.bootstrap(deviceId)
    await plane.close()
    plane = await start()
    // A new client with the same secret 'a' stands for the same television, now speaking to the
    // new address.
    expect(await television().bootstrap(deviceId)).toEqual(before)
    for (const name of readdirSync(dataFolder)) {
      // latin1 turns each byte into one character, so a password in plain letters would be found
      // even in the midst of binary data.
      expect(readFileSync(join(dataFolder, name), 'latin1')).not.toContain('hunter2')
      // Keeps just the permission bits of the group and of others: 0o600 gives 0, while 0o644
      // would give 0o044 and fail.
      expect(statSync(join(dataFolder, name)).mode & 0o077).toBe(0)
    }
  })
})

test('only the television that holds the secret is answered', async () => {
  const { deviceId } = await paired('a')
  const other = television('b')
  // A wrong secret gets the same answer as an id that doesn't exist, so the answer doesn't tell
  // which ids are real.
  const unknown = { kind: 'unknown-device', status: 404 }
  await expect(other.bootstrap(deviceId)).rejects.toMatchObject(unknown)
  await expect(other.unlink(deviceId)).rejects.toMatchObject(unknown)
  await expect(other.requestSecretCode(deviceId)).rejects.toMatchObject(unknown)
  // There is no viewer 'x', yet the refusal is about the device: the television is checked before
  // the viewer is looked up.
  await expect(other.checkProfilePin('x', '0000', deviceId)).rejects.toMatchObject(unknown)
  await expect(other.checkProfilePin('x', '0000')).rejects.toMatchObject(unknown)
})

test("a provider's setup code works once, and its television can move to the household", async () => {
  const client = television()
  const { deviceId } = await client.createSession()
  await expect(client.redeemSetupCode(deviceId, 'AAAAAAAA')).rejects.toMatchObject({ kind: 'unknown-code' })
  await client.redeemSetupCode(deviceId, plane.setupCode)
  // The first answer may have been lost.
  await client.redeemSetupCode(deviceId, plane.setupCode)
  const late = television('b')
  const { deviceId: lateId } = await late.createSession()
  // The code was spent by the first television. That one may repeat it, another one may not.
  await expect(late.redeemSetupCode(lateId, plane.setupCode)).rejects.toMatchObject({ kind: 'used', status: 409 })

  expect(await client.bootstrap(deviceId)).toMatchObject({
    assignedSources: [{ kind: 'demo' }],
    account: null,
    owner: { kind: 'organization' },
    secretLinked: false,
  })
  // The television still belongs to the provider, so it has no household whose controls it could
  // read. Claiming it is refused too while its secret isn't linked.
  await expect(client.getCategoryControls(deviceId, [])).rejects.toMatchObject({ kind: 'no-account', status: 403 })
  await expect(client.requestClaimCode(deviceId)).rejects.toMatchObject({ kind: 'rejected' })

  // Linking has to come before claiming. Both codes go into the same form as a pairing code; what
  // typing one does depends on the purpose kept with it.
  expect((await submit('/code', { code: (await client.requestSecretCode(deviceId)).code })).page).toContain('is linked')
  expect((await submit('/code', { code: (await client.requestClaimCode(deviceId)).code })).page).toContain(
    'your account',
  )
  expect(await client.bootstrap(deviceId)).toMatchObject({ secretLinked: true, owner: { kind: 'account' } })
  await expect(client.requestSecretCode(deviceId)).rejects.toMatchObject({ kind: 'rejected', status: 403 })
})

test('setup codes run out, and guessing them is held up', async () => {
  const client = television()
  const { deviceId } = await client.createSession()
  // Gives the refusal back as a value, so that it can be compared like any other result.
  const guess = () => client.redeemSetupCode(deviceId, 'AAAAAAAA').catch(error => error)
  for (let wrong = 0; wrong < 5; wrong += 1) expect(await guess()).toMatchObject({ kind: 'unknown-code' })
  now += 20_000
  // The hold lasts 60,000 ms from the fifth wrong guess. 20,000 have passed, so 40,000 are left,
  // and once these are over a guess is judged again.
  expect(await guess()).toMatchObject({ kind: 'slow-down', retryAfterMs: 40_000, status: 429 })
  now += 40_000
  expect(await guess()).toMatchObject({ kind: 'unknown-code' })
  now += 31 * 24 * 60 * 60_000
  // The first session ran out long ago with its ten minutes, so a new one is needed for the
  // refusal to be about the setup code.
  const { deviceId: later } = await client.createSession()
  await expect(client.redeemSetupCode(later, plane.setupCode)).rejects.toMatchObject({ kind: 'expired', status: 410 })
})

test('viewers are shared between the television and the site, and a PIN is guarded', async () => {
  const { client, deviceId } = await paired()
  const ben = await client.saveProfile(deviceId, { name: ' Ben ', colour: 'plum', kids: false })
  expect(ben).toMatchObject({ name: 'Ben', colour: 'plum', pinSet: false })
  await expect(client.setFirstPin(deviceId, ben.id, '12')).rejects.toMatchObject({ kind: 'rejected' })
  await client.setFirstPin(deviceId, ben.id, '1234')
  // A television can set a PIN only where there is none. Replacing one is left to the site, as
  // happens further down.
  await expect(client.setFirstPin(deviceId, ben.id, '9999')).rejects.toMatchObject({ kind: 'pin-set', status: 409 })
  await client.editProfile(deviceId, ben.id, { pinAsk: 'locked' })
  expect(await client.bootstrap(deviceId)).toMatchObject({
    profiles: [{ name: 'Home' }, { id: ben.id, pinSet: true, pinAsk: 'locked' }],
  })

  for (let wrong = 0; wrong < 5; wrong += 1) expect(await client.checkProfilePin(ben.id, '0000', deviceId)).toBe(false)
  const held = { kind: 'slow-down', retryAfterMs: 60_000 }
  // Even the right PIN is held up after five wrong ones; otherwise guessing could simply go on.
  // The hold ends exactly 60,000 ms later.
  await expect(client.checkProfilePin(ben.id, '1234', deviceId)).rejects.toMatchObject(held)
  now += 60_000
  expect(await client.checkProfilePin(ben.id, '1234', deviceId)).toBe(true)

  expect((await submit(`/viewers/${ben.id}`, { name: ' ', pin: '4321' })).page).toContain('A viewer needs a name')
  // The blank name turned down the whole form, so the new PIN sent along with it must not have
  // been stored.
  expect(await client.checkProfilePin(ben.id, '1234', deviceId)).toBe(true)
  expect((await submit(`/viewers/${ben.id}`, { name: 'Ben', pin: '4321' })).page).toContain('Saved')
  expect(await client.checkProfilePin(ben.id, '4321', deviceId)).toBe(true)

  // A child with the remote can't make itself a grown-up; the site can.
  const kidsOf = async () => (await client.editProfile(deviceId, ben.id, { kids: false } as object)).kids
  // No shown field goes along, so the ticked box counts as a change. The television then sends
  // kids false and must still get true back.
  await submit(`/viewers/${ben.id}`, { name: 'Ben', kids: 'on' })
  expect(await kidsOf()).toBe(true)
  // A browser sends nothing for a box without a tick. That kids stands in shown but not among the
  // fields is what says it was switched off.
  await submit(`/viewers/${ben.id}`, { name: 'Ben', shown: 'name=Ben&kids=on' })
  expect(await kidsOf()).toBe(false)
})

describe('a tab that was open for days', () => {
  test('changes of a viewer and of the look just what was changed in it', async () => {
    const { client, deviceId } = await paired()
    // Both tabs are opened before the changes below are made through fresh ones, so their shown
    // values are out of date when they are sent.
    const [viewers, look] = [await openTab('/viewers'), await openTab('/look')]
    await (await openTab('/viewers'))(/value="Home"/, { name: 'Kim', kids: 'on', pinAsk: 'locked' })
    await (await openTab('/look'))(/./, { themeMode: 'light', glows: 'on', secondaryColor: '#112233' })
    // The old tab still holds the form under the name Home, although the viewer is called Kim by
    // now. Only the colour differs from what it showed, so Kim, the kids setting and the PIN
    // setting must survive.
    await viewers(/value="Home"/, { colour: 'plum' })
    await look(/./, { name: 'Ours' })
    expect(await client.bootstrap(deviceId)).toMatchObject({
      profiles: [{ name: 'Kim', kids: true, pinAsk: 'locked', colour: 'plum' }],
      branding: { name: 'Ours', themeMode: 'light', secondaryColor: '#112233', fontSet: 'cinematic' },
    })
  })

  test('removes the source that it names, wherever that stands by now', async () => {
    const login = { plays: 'xtream', server: 'tv.example', username: 'ann', password: 'old' }
    const { client, deviceId } = await paired('a', login)
    const playing = async () => {
      const bootstrap = await client.bootstrap(deviceId)
      return bootstrap.status === 'active' ? bootstrap.assignedSources : []
    }
    const path = `/televisions/${deviceId}`
    // The login now stands first and the demo source second, and the tab is opened while both are
    // there.
    await submit(`${path}/sources`, { plays: 'demo' })
    const tab = await openTab(path)
    await tab(/ann at/)
    expect(await playing()).toEqual([{ kind: 'demo' }])
    // Sent a second time, when the demo source has moved up to first place. Removal by position
    // would take that one; removal by what the form names finds nothing to do.
    await tab(/ann at/)
    expect(await playing()).toEqual([{ kind: 'demo' }])
  })

  test('a login entered again brings its new password', async () => {
    const login = { plays: 'xtream', server: 'tv.example', username: 'ann', password: 'old' }
    const { client, deviceId } = await paired('a', login)
    await submit(`/televisions/${deviceId}/sources`, { ...login, password: 'new' })
    // An array has to match in length as well, so this also proves that the same server and user
    // name replaced the old entry and didn't add a second one.
    expect(await client.bootstrap(deviceId)).toMatchObject({ assignedSources: [{ username: 'ann', password: 'new' }] })
  })
})

test('of two televisions that edit the category controls, the slower one must read again', async () => {
  const { client, deviceId } = await paired('a')
  const other = await paired('b')
  const id = 'c'.repeat(64)
  expect(await client.getCategoryControls(deviceId, [id])).toEqual([])
  // Version 0 says that nothing was there when the television read. The write is stored as version
  // 1, so the other television, which also sends 0, is out of date.
  await client.putCategoryControls(deviceId, id, { version: 0, ciphertext: 'one' })
  const late = other.client.putCategoryControls(other.deviceId, id, { version: 0, ciphertext: 'two' })
  await expect(late).rejects.toMatchObject({ kind: 'stale', status: 409 })
  // The id that nobody has written is simply left out of the answer.
  expect(await other.client.getCategoryControls(other.deviceId, ['d'.repeat(64), id])).toEqual([
    { lookupId: id, version: 1, ciphertext: 'one' },
  ])
  // The version is the current one, so only the size can be at fault. 600,000 characters also stay
  // below the 1,048,576 bytes allowed for a body, so the limit met here is the one for controls.
  const huge = client.putCategoryControls(deviceId, id, { version: 1, ciphertext: 'x'.repeat(600_000) })
  await expect(huge).rejects.toMatchObject({ kind: 'too-large', status: 413 })
})

describe('a hostile web page in the same browser', () => {
  const asked = (path: string, headers: Record<string, string>, body?: string) =>
    new Promise<number | undefined>((resolve, reject) => {
      const sent = request(
        `${plane.address}${path}`,
        { method: body === undefined ? 'GET' : 'POST', headers },
        answer => {
          // The body isn't wanted, but it has to be drained for the connection to come free.
          answer.resume()
          resolve(answer.statusCode)
        },
      )
      sent.on('error', reject)
      sent.end(body)
    })

  // The foreign host, the foreign origin and the origin "null" are stopped by isForUs in main.ts.
  // The form without an origin gets past that check and must be refused by the site, as it carries
  // no token. The plain text call gets past it too and is refused by readRecord because of its
  // content type.
  test.each([
    { trick: 'its own name pointed at this machine', path: '/', headers: { host: 'evil.example' } },
    { trick: 'a form sent from its page', path: '/look', headers: { origin: 'https://evil.example' }, body: 'name=x' },
    { trick: 'a form without its origin', path: '/look', headers: {}, body: 'name=x' },
    { trick: 'a sandboxed frame', path: '/look', headers: { origin: 'null' }, body: 'name=x' },
    {
      trick: 'a call that needs no permission to send',
      path: '/pairing/sessions',
      headers: { 'content-type': 'text/plain' },
      body: JSON.stringify({ secretHash: 'a'.repeat(64) }),
    },
  ])('is turned away with $trick', async ({ path, headers, body }) => {
    expect(await asked(path, headers as Record<string, string>, body)).toBe(403)
  })

  test('gets no further with an address that makes no sense', async () => {
    // Read relative to a base address, "//[" would be a broken host name and throw. Joined to the
    // address as text it is merely a path that nothing answers to.
    expect(await asked('//[', {})).toBe(404)
  })

  test('can put no words of its own on the site', async () => {
    // The last two are names that every plain object inherits, so a careless lookup of the message
    // would find something under them.
    for (const done of ['<b>', 'constructor', '__proto__']) {
      expect(await (await fetch(`${plane.address}/?done=${done}`)).text()).not.toContain('role="status"')
    }
  })

  test('may not frame the site', async () => {
    const { headers } = await fetch(plane.address)
    expect(headers.get('content-security-policy')).toContain("frame-ancestors 'none'")
  })
})

test('the demo video is sent in the parts a player asks for', async () => {
  const video = `${plane.address}/demo/sample.mp4`
  const part = await fetch(video, { headers: { range: 'bytes=4-7' } })
  // An MP4 file begins with the four-byte length of its first box, followed by the type of that
  // box, "ftyp", at bytes 4 to 7.
  expect([part.status, await part.text()]).toEqual([206, 'ftyp'])
  const size = Number(part.headers.get('content-range')?.split('/')[1])
  // A range without a start asks for the last bytes: ten of them begin at size - 10 and end at
  // size - 1.
  const tail = await fetch(video, { headers: { range: 'bytes=-10' } })
  expect(tail.headers.get('content-range')).toBe(`bytes ${size - 10}-${size - 1}/${size}`)
  // The last byte is at size - 1, so a start at size is the first one that lies outside.
  expect((await fetch(video, { headers: { range: `bytes=${size}-` } })).status).toBe(416)
  expect((await fetch(video, { method: 'HEAD' })).headers.get('content-length')).toBe(String(size))
})

describe('films and series', () => {
  async function ask(path: string, headers: Record<string, string>) {
    const answer = await fetch(plane.address + path, { headers })
    return { status: answer.status, body: await answer.json() }
  }

  test('are told about to televisions of the household alone', async () => {
    const { deviceId } = await paired()
    // The same secret that television('a') holds, sent by hand because these calls don't go
    // through the device client here.
    const known = { 'X-Device-Id': deviceId, 'X-Device-Secret': 'a'.repeat(64) }
    // The name reads "UK: Saltwind Run 4K" once decoded. The title has to be found in spite of the
    // country in front and the picture quality behind. No tvdb option is given, so the answer
    // comes from the invented titles.
    const { body } = await ask('/api/title-metadata?name=UK%3A%20Saltwind%20Run%204K&kind=movie', known)
    expect(body.metadata).toMatchObject({ title: 'Saltwind Run', trailerId: 'saltwind-r1' })
    expect((await fetch(body.metadata.backdropUrl)).headers.get('content-type')).toBe('image/svg+xml')
    // Promise.all keeps the order of the list, so each status below belongs to the request in the
    // same place.
    const statuses = await Promise.all(
      [
        ['/api/title-metadata?name=Nobody&kind=movie', known],
        ['/api/title-metadata?kind=movie', known],
        ['/api/title-metadata?name=A&kind=channel', known],
        ['/api/trailer?v=saltwind-r1', known],
        ['/api/trailer?v=short', known],
        ['/api/trailer?v=broken-trlr', known],
        ['/api/seasonal-titles?season=christmas', known],
        ['/api/trailer?v=saltwind-r1', { ...known, 'X-Device-Secret': 'b'.repeat(64) }],
        ['/api/title-metadata?name=A&kind=movie', {}],
      ].map(async ([path, headers]) => (await ask(path as string, headers as Record<string, string>)).status),
    )
    // A title that nobody knows is still a 200. A missing name, the kind channel and the trailer
    // id "short" are 400, the trailer that can't be had is 502, and a wrong or absent television
    // is 403 here, not the 404 of the device calls.
    expect(statuses).toEqual([200, 400, 400, 200, 400, 502, 200, 403, 403])
  })
})
