/** The names of this device's remote keys, as hints show them. */
export const keyWords = { select: 'OK', back: 'Back', close: '←', browse: '↑ ↓' } as const
