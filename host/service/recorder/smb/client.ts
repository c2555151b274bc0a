// A small SMB client (version 2.1): what a recorder needs of a NAS, and no more. It can't encrypt.

import { randomBytes } from 'node:crypto'
import { StorageFailure } from '../failures'
import { connectSmb } from './connection'
import { greeting, proof, type SmbLogin } from './login'
import { openShare, type SmbShare } from './share'
import { bindRequest, listRequest, sharesIn } from './shareList'
import { STATUS } from './status'
import { pack, wide } from './wire'

const DIALECT_2_1 = 0x210
const DEFAULT_PORT = 445
/** What a server makes of an unknown name, if it lets strangers in. */
const GUEST: SmbLogin = { username: 'guest', password: '' }

export type SmbSession = Awaited<ReturnType<typeof openSmb>>

/** `address` may name a port: "nas:1445". Without a username we come as a guest. */
export async function openSmb(address: string, { username, password }: SmbLogin) {
  const login = username ? { username, password } : GUEST
  const { host, port } = placeOf(address)
  const connection = connectSmb(host, port)
  try {
    await connection.send(
      'negotiate',
      pack([2, 36], [2, 1], [2, 1], [2, 0], [4, 0], randomBytes(16), [8, 0], [2, DIALECT_2_1]),
    )
    const { message, body } = await connection.send('setup', setupWith(greeting()), { accepts: [STATUS.moreToCome] })
    connection.joinSession(message.readBigUInt64LE(40))
    const challengeAt = body.readUInt16LE(4)
    const answer = proof(message.subarray(challengeAt, challengeAt + body.readUInt16LE(6)), login)
    const accepted = await connection.send('setup', setupWith(answer.message))
    const isStranger = (accepted.body.readUInt16LE(2) & 3) !== 0
    // Many servers let a mistyped name in as a guest, who then can't write.
    if (isStranger && login.username.toLowerCase() !== GUEST.username) throw new StorageFailure('login')
    if (!isStranger) connection.signWith(answer.key)
  } catch (error) {
    connection.close()
    throw error
  }

  const share = async (name: string): Promise<SmbShare> => {
    const path = wide(`\\\\${host}\\${name}`)
    const { message } = await connection.send('connectShare', pack([2, 9], [2, 0], [2, 72], [2, path.length], path))
    return openShare(connection, message.readUInt32LE(36))
  }

  return {
    share,
    /** The names of the folders that the server offers. */
    async shares(): Promise<string[]> {
      const pipe = await (await share('IPC$')).openPipe('srvsvc')
      try {
        await pipe.ask(bindRequest())
        return sharesIn(await pipe.ask(listRequest(host)))
      } finally {
        await pipe.close()
      }
    },
    isOpen: connection.isOpen,
    close: connection.close,
  }
}

const setupWith = (blob: Buffer) =>
  pack([2, 25], [1, 0], [1, 1], [4, 0], [4, 0], [2, 88], [2, blob.length], [8, 0], blob)

function placeOf(address: string): { host: string; port: number } {
  const [, bracketed, plain = address, port] = /^(?:\[([^\]]+)\]|([^:]+))(?::(\d+))?$/.exec(address.trim()) ?? []
  return { host: bracketed ?? plain, port: Number(port ?? DEFAULT_PORT) }
}
