// Runs in the phone's browser. The password is sealed here and leaves the phone only so.

import { serverAddress } from '../../../src/media/jellyfin/address'
import { readFragment, sealLogin } from './seal'

/**
 * Reads the television's relay id and key from the address's fragment and shows the form only if
 * both are there. On submit it checks the fields, seals the login for that key and posts the
 * ciphertext to the relay id. The elements are looked up as the program starts, so it must run
 * after the page is parsed, which "defer" sees to.
 */
const form = find('form', HTMLFormElement)
const notice = find('#notice', HTMLElement)
const scanned = readFragment(location.hash)

if (scanned) form.hidden = false
else say('Scan the code on your TV again. This address is only half of it.', true)

form.addEventListener('submit', async event => {
  event.preventDefault()
  if (!scanned) return
  const baseUrl = serverAddress(value('address'))
  if (!baseUrl) return say('Enter the server’s full address, like http://192.168.1.20:8096.', true)
  const username = value('username').trim()
  if (!username) return say('Enter the username you use for this server.', true)
  const provider = find('[name=provider]:checked', HTMLInputElement).value === 'emby' ? 'emby' : 'jellyfin'
  const login = { provider, baseUrl, username, password: value('password') } as const
  // Each submit seals anew with fresh random bytes, so a second try never reuses a key or nonce.
  const ciphertext = sealLogin(scanned, login, bytes => crypto.getRandomValues(new Uint8Array(bytes)))
  const button = find('form button', HTMLButtonElement)
  button.disabled = true
  // A request that fails outright counts as 0, which has no entry in LINES and so gets the general
  // line. The button is off meanwhile, so a second tap can't send twice.
  const status = await send(ciphertext).catch(() => 0)
  button.disabled = false
  if (status === 204) {
    form.hidden = true
    form.reset()
    return say('Sent. Your TV goes on by itself.')
  }
  say(LINES[status] ?? 'That did not arrive. Check your phone’s connection and try again.', true)
})

const GONE = 'The code on your TV has changed. Scan the new one.'
const LINES: Record<number, string> = { 404: GONE, 409: GONE }

async function send(ciphertext: string): Promise<number> {
  const { status } = await fetch(`/media-login/${scanned?.relayId}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ ciphertext }),
  })
  return status
}

function say(line: string, isProblem = false): void {
  notice.textContent = line
  notice.className = isProblem ? 'notice problem' : 'notice'
  notice.hidden = false
  notice.scrollIntoView({ block: 'nearest' })
}

const value = (id: string) => find(`#${id}`, HTMLInputElement).value

function find<Kind extends Element>(selector: string, kind: new () => Kind): Kind {
  const element = document.querySelector(selector)
  if (!(element instanceof kind)) throw new Error(`The page has no ${selector}.`)
  return element
}
