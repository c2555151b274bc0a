/*
 * Runs a line of words against a television and turns the outcome into an exit code. Leading
 * options are split off, the remaining words become a plan, and only then does the television
 * start and the steps run one after the other. The first failure ends the run, but page errors are
 * still printed and the television is stopped.
 */
import { planSteps, STEPS } from './steps'
import { startTelevision, type TelevisionOptions } from './television'

const HELP = `Drives a fresh television with its remote and shows what it does.

  npm run remote -- [options] step step …

Steps
${Object.values(STEPS)
  .map(({ usage, help }) => `  ${usage.padEnd(20)} ${help}`)
  .join('\n')}

Options
  --with xtream/huge   starts a stand-in provider; may be given more than once
  --data folder        keeps what the television stores, for the next call
  --date 2026-12-26T20:10Z  what the television's clock says at first
  --patience 30        seconds to wait for a text, 120 if not said

For example
  npm run remote -- wait "YOUR CODE" shot pair.png press down ok
  npm run remote -- demo press down ok sleep 2000 shot playing.png`

/** Answers the exit code. */
export async function remote(words: string[]): Promise<number> {
  if (words.length === 0 || words.includes('--help')) {
    console.log(HELP)
    return 0
  }
  let television: Awaited<ReturnType<typeof startTelevision>> | undefined
  // Stays empty while words are read and the television starts, so a failure there is printed
  // without a step before it.
  let doing = ''
  try {
    const { options, rest } = optionsOf(words)
    const plan = planSteps(rest)
    // What is looked at first is also opened first: the television itself may be in pieces just then.
    const [first, path] = rest
    if (first === 'gallery' || first === 'page') options.path = first === 'page' ? path : '/gallery'
    // The start opens that page already; running the step too would load it twice.
    if (options.path) plan.shift()
    // A person who stops the driver must not leave a browser and servers behind.
    process.once('SIGINT', () => (television?.stop() ?? Promise.resolve()).finally(() => process.exit(130)))
    television = await startTelevision(options)
    for (const step of plan) {
      doing = step.line
      await step.run(television)
    }
  } catch (error) {
    console.error(`✗ ${doing && `${doing}: `}${error instanceof Error ? error.message : error}`)
    process.exitCode = 1
  }
  // Undefined when planning or starting failed. The set prints a repeated error once.
  const errors = television?.errors ?? []
  for (const error of new Set(errors)) console.error(`✗ The page reported: ${error}`)
  await television?.stop()
  return process.exitCode || errors.length > 0 ? 1 : 0
}

/**
 * Options count only before the first step: reading ends at the first word without "--". "--with
 * xtream/huge --patience 30 wait A" gives that server, 30000 ms and the rest "wait", "A".
 */
function optionsOf(words: readonly string[]): { options: TelevisionOptions; rest: string[] } {
  const options: TelevisionOptions & { servers: string[] } = { servers: [], patienceMs: 15_000 }
  const rest = [...words]
  while (rest[0]?.startsWith('--')) {
    const [name, value = ''] = rest.splice(0, 2)
    if (!value) throw new Error(`${name} needs a value.`)
    if (name === '--with') options.servers.push(value)
    else if (name === '--data') options.dataFolder = value
    else if (name === '--date') options.date = new Date(value)
    else if (name === '--patience') options.patienceMs = Number(value) * 1000
    else throw new Error(`There is no option ${name}.`)
  }
  return { options, rest }
}
