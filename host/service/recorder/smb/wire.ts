// How the protocol lays out numbers and texts: little end first, texts in two bytes a letter.

export type Field = Buffer | [bytes: 1 | 2 | 3 | 4 | 8, value: number | bigint]

export function pack(...fields: Field[]): Buffer {
  return Buffer.concat(
    fields.map(field => {
      if (Buffer.isBuffer(field)) return field
      const [bytes, value] = field
      const room = Buffer.alloc(bytes)
      if (bytes === 8) room.writeBigUInt64LE(BigInt(value))
      else room.writeUIntLE(Number(value), 0, bytes)
      return room
    }),
  )
}

export const wide = (text: string): Buffer => Buffer.from(text, 'utf16le')

export const COMMANDS = {
  negotiate: 0,
  setup: 1,
  connectShare: 3,
  open: 5,
  close: 6,
  read: 8,
  write: 9,
  control: 11,
  list: 14,
  info: 16,
} as const

export type Command = keyof typeof COMMANDS
