import { generate } from 'selfsigned'

let made: ReturnType<typeof generate> | undefined

/** For servers behind https; whoever calls them has to trust it. It stays the same, as a server's own does. */
export async function homeCertificate(): Promise<{ cert: string; key: string }> {
  made ??= generate([{ name: 'commonName', value: '127.0.0.1' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 7, ip: '127.0.0.1' }] }],
  })
  const { cert, private: key } = await made
  return { cert, key }
}
