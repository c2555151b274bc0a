/** Where to cut a text so that no character is halved: emoji take two places. */
export function wholeCharacters(text: string, most: number): number {
  const last = text.charCodeAt(most - 1)
  return last >= 0xd800 && last < 0xdc00 ? most - 1 : most
}
