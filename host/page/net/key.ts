const PLACE = 'key'

/** The key that the service asks for: it stands in the address that the television is opened with. */
export const serviceToken = new URL(location.href).searchParams.get(PLACE) ?? localStorage.getItem(PLACE) ?? ''

/** Lets this browser in without the key from now on. Call once the service took it: a foreign page that leads here with a
 *  key of its own must not put that in the place of the right one. */
export function keepKey() {
  // Kept for this address alone. A cookie would go to every other program that serves pages on this computer, too.
  localStorage.setItem(PLACE, serviceToken)
  const address = new URL(location.href)
  address.searchParams.delete(PLACE)
  history.replaceState(history.state, '', address)
}
