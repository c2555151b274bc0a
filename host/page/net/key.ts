const PLACE = 'key'

/** The key that the service asks for. It stands in the address that the television is opened with, and this browser keeps
 *  it for this address alone; a cookie would go to every other program that serves pages on this computer, too. */
export function takeKey(): string {
  const address = new URL(location.href)
  const given = address.searchParams.get(PLACE)
  if (given) {
    localStorage.setItem(PLACE, given)
    address.searchParams.delete(PLACE)
    history.replaceState(history.state, '', address)
  }
  return localStorage.getItem(PLACE) ?? ''
}
