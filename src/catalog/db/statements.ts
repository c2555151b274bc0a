// Cuts a script into its statements, as the database itself would: a semicolon in a text, a name, a comment or the body
// of a trigger ends none.

export function sqlStatements(script: string): string[] {
  const statements: string[] = []
  let state: State = 'start'
  let from = 0
  let holdsSomething = false
  for (const match of script.matchAll(TOKENS)) {
    const token = tokenOf(match[0])
    state = after(state, token)
    if (token === 'other' || KEYWORDS.has(token)) holdsSomething = true
    if (token !== 'semicolon' || state !== 'start') continue
    const end = match.index + 1
    if (holdsSomething) statements.push(script.slice(from, end).trim())
    from = end
    holdsSomething = false
  }
  if (holdsSomething) statements.push(script.slice(from).trim())
  return statements
}

// A quoted name or text that is never closed runs to the end.
const TOKENS =
  /;|[ \t\n\r\f]+|\/\*[\s\S]*?(?:\*\/|$)|--[^\n]*\n?|\[[^\]]*\]?|`[^`]*`?|"[^"]*"?|'[^']*'?|[\w$\u0080-\uffff]+|[\s\S]/g

const KEYWORDS = new Set(['explain', 'create', 'temp', 'trigger', 'end'])

type Token = 'semicolon' | 'space' | 'other' | 'explain' | 'create' | 'temp' | 'trigger' | 'end'
type State = 'start' | 'inside' | 'explain' | 'create' | 'trigger' | 'trigger semicolon' | 'trigger end'

function tokenOf(text: string): Token {
  if (text === ';') return 'semicolon'
  if (/^(?:[ \t\n\r\f]|\/\*|--)/.test(text)) return 'space'
  const word = text.toLowerCase()
  if (word === 'temporary') return 'temp'
  return KEYWORDS.has(word) ? (word as Token) : 'other'
}

function after(state: State, token: Token): State {
  switch (state) {
    // Only "; END ;" closes a trigger: its body has semicolons of its own.
    case 'trigger':
      return token === 'semicolon' ? 'trigger semicolon' : 'trigger'
    case 'trigger semicolon':
      if (token === 'semicolon' || token === 'space') return state
      return token === 'end' ? 'trigger end' : 'trigger'
    case 'trigger end':
      if (token === 'space') return state
      return token === 'semicolon' ? 'start' : 'trigger'
  }
  if (token === 'semicolon') return 'start'
  if (token === 'space') return state
  if (state === 'create') return token === 'temp' ? 'create' : token === 'trigger' ? 'trigger' : 'inside'
  if (state === 'explain' && token === 'other') return 'explain'
  if (state === 'inside') return 'inside'
  if (token === 'create') return 'create'
  return token === 'explain' && state === 'start' ? 'explain' : 'inside'
}
