export type QueryValues = Record<string, string | number | undefined>

/** Values as a web form sends them, in their order; those without a value are left out. The TV has no URLSearchParams. */
export function formQuery(values: QueryValues): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${formText(name)}=${formText(String(value))}`)
    .join('&')
}

function formText(text: string): string {
  if (PLAIN.test(text)) return text
  return encodeURIComponent(text)
    .replace(/%20/g, '+')
    .replace(/[!'()~]/g, character => `%${character.charCodeAt(0).toString(16).toUpperCase()}`)
}

const PLAIN = /^[\w*.-]*$/
