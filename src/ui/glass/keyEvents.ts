export type TVKeyEvent = {
  eventType: string
  /** 0 when the key goes down, another value when it is released. */
  eventKeyAction?: number | undefined
}

export function isBackKey(event: TVKeyEvent): boolean {
  return event.eventType === 'menu' || event.eventType === 'back'
}

/** Screens act when a press ends. An event without a key action stands for a whole press. */
export function pressEnded(event: TVKeyEvent): boolean {
  return event.eventKeyAction !== 0
}

/** Never on this device: Back comes as the system's Back event, and acting on a key too would go back twice. */
export function stepsBack(_event: TVKeyEvent): boolean {
  return false
}
