/*
 * Runs a real host on a temporary folder and speaks to it over sockets with the page's own client
 * code. Before each test a new folder, host and table `t` are made; afterwards whatever host
 * stands in `host` is closed and the folder deleted. A test that closes the host must therefore
 * call `open` again, which also replaces `database`. The tests cover how values are stored, failed
 * batches, reads beside writes, unreadable frames, a damaged file and a killed process.
 */
import { fork } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import type { CatalogDatabaseModule } from '../../src/platform/native'
import { createCatalogDatabase } from '../page/native/catalogDatabase'
import { createLink } from '../page/net/link'
import { type RunningHost, startHost } from './main'

const NativeSocket = WebSocket as unknown as typeof globalThis.WebSocket
let folder: string
let host: RunningHost
let database: CatalogDatabaseModule

async function open() {
  host = await startHost({ dataFolder: folder, pageFolder: folder })
  database = createCatalogDatabase(...lineTo(host))
}

function lineTo({ address, token }: Pick<RunningHost, 'address' | 'token'>) {
  // Only the first `http` is replaced, which is the scheme. `as const` keeps the list a tuple, so
  // that it can be spread into the clients' parameters.
  return [address.replace('http', 'ws'), token, NativeSocket] as const
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavri-database-'))
  await open()
  // `v` has no declared type, so SQLite keeps each value in the kind in which it was bound. `n` is
  // unique to give a batch something to fail on.
  await database.exec(['CREATE TABLE t(id INTEGER PRIMARY KEY, v, n TEXT UNIQUE)'])
})

afterEach(async () => {
  await host.close()
  await rm(folder, { recursive: true })
})

const INSERT = 'INSERT INTO t(v, n) VALUES (?, ?)'

test('values are bound as their letters say', async () => {
  // The largest whole number that a double holds without doubt must arrive exact. The -0 is sent
  // as `i` and comes back as plain 0, since whole numbers have no negative zero.
  const values = [null, 'ü😀', 3, 2 ** 53 - 1, 2.5, -0]
  const types = ['n', 't', 'i', 'i', 'r', 'i']
  const lists = values.map((value, at) => [value, `row ${at}`])
  await database.batch(
    [INSERT],
    values.map(() => 0),
    lists,
    types.map(type => `${type}t`),
  )
  const { columns, rows } = await database.all('SELECT v, typeof(v) AS kind FROM t WHERE id < ? ORDER BY id', [9], 'i')
  expect(columns).toEqual(['v', 'kind'])
  expect(rows).toEqual([
    [null, 'null'],
    ['ü😀', 'text'],
    [3, 'integer'],
    [2 ** 53 - 1, 'integer'],
    [2.5, 'real'],
    [0, 'integer'],
  ])
})

test('a batch that fails leaves nothing, and its failure tells neither SQL nor values', async () => {
  // The first row is fine by itself and the second repeats its name, so the first must be undone
  // with it.
  const twice = database.batch(
    [INSERT],
    [0, 0],
    [
      [1, 'secret'],
      [2, 'secret'],
    ],
    ['it', 'it'],
  )
  const error = await twice.catch((failure: Error & { code: string }) => failure)
  expect(error).toMatchObject({ code: 'catalog_database.SQLITE_CONSTRAINT_UNIQUE' })
  // An error's message is not among the properties that JSON writes, so it is listed beside the
  // error itself.
  expect(JSON.stringify([error?.message, error])).not.toMatch(/secret|INSERT/)
  await expect(database.all('SELECT nothing FROM nowhere', [], '')).rejects.toMatchObject({
    code: 'catalog_database.SQLITE_ERROR',
  })
  expect((await database.all('SELECT * FROM t', [], '')).rows).toEqual([])
  // The same connection must take a new batch after the failed one, with no transaction left open.
  await database.batch([INSERT], [0], [[1, 'after']], ['it'])
  expect((await database.all('SELECT n FROM t', [], '')).rows).toEqual([['after']])
})

test('a read waits for no running write, and sees each write that is done', async () => {
  const order: string[] = []
  // One statement that makes 1,500,000 rows by itself keeps the writer busy long after the small
  // read was sent.
  const many =
    'INSERT INTO t(v) WITH RECURSIVE c(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM c LIMIT 1500000) SELECT x FROM c'
  const write = database.batch([many], [0], [[]], ['']).then(() => order.push('write'))
  // The read is sent while the write runs and must see the table as it was before: 0 rows, not a
  // part of them.
  await database.all('SELECT count(*) FROM t', [], '').then(({ rows }) => order.push(`read ${rows[0]}`))
  await write
  expect(order).toEqual(['read 0', 'write'])
  expect((await database.all('SELECT count(*) FROM t', [], '')).rows).toEqual([[1500000]])
})

test('a frame that cannot be read ends its page’s line and leaves all others to their work', async () => {
  for (const frame of ['', 'rubbish', '\0\0\0\x01\x01\0\0\0{']) {
    const hostile = new WebSocket(`${host.address.replace('http', 'ws')}/database`, ['kavri', host.token])
    const closed = new Promise(done => hostile.once('close', done))
    // With `latin1` each character becomes exactly one byte, so the control characters arrive as
    // written.
    hostile.once('open', () => hostile.send(Buffer.from(frame, 'latin1')))
    await closed
    // Goes through the connection opened before the test, which must have outlived the other's
    // end. The frame in the name keeps the names unique.
    await database.batch([INSERT], [0], [[1, `after ${frame}`]], ['it'])
  }
})

test('a damaged file is made anew', async () => {
  await host.close()
  // A journal that was left behind would heal it.
  for (const journal of ['catalog.db-wal', 'catalog.db-shm']) await rm(join(folder, journal), { force: true })
  await writeFile(join(folder, 'catalog.db'), 'This was a database once, before the disk failed. '.repeat(100))
  await open()
  // No tables at all: `t` went with the damaged file, and the new one is empty.
  expect((await database.all('SELECT count(*) FROM sqlite_master', [], '')).rows).toEqual([[0]])
})

test('a service killed while it writes has kept all that it reported as written', async () => {
  await database.batch([INSERT], [0], [['before', 'x']], ['tt'])
  await host.close()
  // The service needs a process of its own, as SIGKILL would otherwise end the test too. The
  // script lies in the temporary folder, so it names `main.ts` by its full address.
  const starter = `import('${new URL('./main.ts', import.meta.url)}').then(async ({ startHost }) => {
    const host = await startHost({ dataFolder: '${folder}', pageFolder: '${folder}' })
    process.send({ address: host.address, token: host.token })
  })`
  const script = join(folder, 'start.mjs')
  await writeFile(script, starter)
  const service = fork(script, { execArgv: ['--import', import.meta.resolve('tsx')] })
  const line = lineTo(
    await new Promise<RunningHost>(done => service.once('message', host => done(host as RunningHost))),
  )
  const doomed = createCatalogDatabase(...line)
  const link = createLink(...line)

  // The number of the last write of each kind that the service has confirmed.
  const reported = { row: 0, secret: 0, file: 0, lines: 0 }
  // The loop has no end of its own: it stops when a write is rejected because the service is gone.
  // A number is noted only after its write was answered.
  const writeOn = async (kind: keyof typeof reported, write: (at: number) => Promise<unknown>) => {
    for (let at = 1; ; at++) {
      await write(at)
      reported[kind] = at
      // In the middle of the others' writes, however slow the machine is.
      if (Math.min(...Object.values(reported)) > 5) service.kill('SIGKILL')
    }
  }
  const file = 'x'.repeat(100_000)
  // Each batch writes two rows with the same number, so half a batch would show as an odd count.
  const writers = [
    writeOn('row', at =>
      doomed.batch(
        [INSERT],
        [0, 0],
        [
          [at, `a${at}`],
          [at, `b${at}`],
        ],
        ['it', 'it'],
      ),
    ),
    writeOn('secret', at => link.call('SecretStoreModule.write', ['settings', String(at)])),
    writeOn('file', at => link.call('FileCacheModule.write', ['guide', `${at}:${file}`])),
    writeOn('lines', at => link.call('FileCacheModule.appendKey', ['lines', `${at}\n`])),
  ]
  // All four writers end by failing. `Promise.all` would go on at the first failure, while others
  // might still be noting numbers.
  await Promise.allSettled(writers)

  await open()
  const [[rows, last] = []] = (await database.all("SELECT count(*), max(v) FROM t WHERE v <> 'before'", [], '')).rows
  // More may be there than was reported, since a write can be done before its answer gets out.
  // With 7 reported and an eighth batch stored, `last` is 8 and `rows` 16.
  expect(last).toBeGreaterThanOrEqual(reported.row)
  expect(rows).toBe(Number(last) * 2)
  const after = createLink(...lineTo(host))
  const read = async (name: string, key: string) => String(await after.call(`${name}.read`, [key]))
  expect(Number(await read('SecretStoreModule', 'settings'))).toBeGreaterThanOrEqual(reported.secret)
  const [count, body] = (await read('FileCacheModule', 'guide')).split(':')
  expect(Number(count)).toBeGreaterThanOrEqual(reported.file)
  expect(body).toBe(file)
  const lines = (await read('FileCacheModule', 'lines')).split('\n')
  // Only the confirmed lines are compared; behind them may stand one that was never answered, and
  // the empty piece after the last line end.
  expect(lines.slice(0, reported.lines)).toEqual(Array.from({ length: reported.lines }, (_, at) => String(at + 1)))
})
