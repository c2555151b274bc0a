import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { expect, test } from 'vitest'
import { cpuMs } from '../../../test/cpuTime'
import { listen } from '../../../test/servers/listen'
import { windowsComputers } from './scan'

const envelope = (body: string) =>
  `<?xml version="1.0"?><soap:Envelope xmlns:soap="http://www.w3.org/2003/05/soap-envelope"><soap:Body>${body}</soap:Body></soap:Envelope>`

test('of all that answers in the network, the computers are found, each once and by its name', async () => {
  const descriptions: Record<string, string> = {
    pc: '<pub:Computer>DEN-PC/Workgroup:HOME</pub:Computer>',
    printer: '<wsdp:FriendlyName>Printer</wsdp:FriendlyName>',
  }
  const web = await listen(
    (request, response) => void response.end(envelope(descriptions[request.url?.slice(1) ?? ''] ?? '')),
  )
  const network = createSocket('udp4').bind(0, '127.0.0.1')
  await once(network, 'listening')
  network.on('message', (question, { port, address }) => {
    const isProbe = question.includes('<d:Probe>')
    for (const name of Object.keys(descriptions)) {
      if (!isProbe && !question.includes(`urn:uuid:${name}`)) continue
      // Most tell their address only when they are asked for it.
      const where = isProbe ? '' : `<wsd:XAddrs>${web.address}/${name} http://[fe80::1]/</wsd:XAddrs>`
      const answer = envelope(`<wsa:Address>urn:uuid:${name}</wsa:Address>${where}`)
      for (let times = 0; times < 2; times++) network.send(answer, port, address)
    }
  })
  try {
    const found = await windowsComputers({ address: '127.0.0.1', port: network.address().port }, 2000)
    expect(found).toEqual([{ kind: 'smb', name: 'DEN-PC', host: '127.0.0.1' }])
  } finally {
    network.close()
    await web.close()
  }
})

test('an answer made to be searched for long holds nobody up', async () => {
  const network = createSocket('udp4').bind(0, '127.0.0.1')
  await once(network, 'listening')
  network.on('message', (_question, { port, address }) => network.send('<'.repeat(60_000), port, address))
  try {
    const look = () => windowsComputers({ address: '127.0.0.1', port: network.address().port }, 500)
    expect(await cpuMs(look)).toBeLessThan(1000)
  } finally {
    network.close()
  }
})
