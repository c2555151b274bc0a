export type DeviceIdentity = {
  /** null while the TV is not paired. */
  deviceId(): Promise<string | null>
  deviceSecret?(): Promise<string | null>
}

/** Tells the control plane who asks; null while the TV is not paired. */
export async function deviceHeaders({
  deviceId,
  deviceSecret,
}: DeviceIdentity): Promise<Record<string, string> | null> {
  const id = await deviceId()
  if (!id) return null
  const secret = await deviceSecret?.()
  return { 'X-Device-Id': id, ...(secret && { 'X-Device-Secret': secret }) }
}
