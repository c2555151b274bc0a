/** For what can only begin once something else is known. */
export type Gate = { opened: Promise<void>; isOpen(): boolean; open(): void }

export function createGate(): Gate {
  let isOpen = false
  let open = () => {}
  const opened = new Promise<void>(resolve => {
    open = resolve
  })
  return {
    opened,
    isOpen: () => isOpen,
    open(): void {
      isOpen = true
      open()
    },
  }
}
