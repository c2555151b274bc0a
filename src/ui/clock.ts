// Every time on screen has the same 12-hour form.

export function clockTime(time: number | Date): string {
  const date = new Date(time)
  return twelveHour(date.getHours(), String(date.getMinutes()).padStart(2, '0'))
}

/** A time of day written like "07:30". Text of any other form comes back unchanged. */
export function clockOfDay(text: string): string {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})$/.exec(text) ?? []
  return hour === undefined || minute === undefined ? text : twelveHour(Number(hour) % 24, minute)
}

/** A remaining duration, rounded up: "0:00" is shown only once nothing is left. */
export function countdown(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  const tail = String(seconds % 60).padStart(2, '0')
  return hours > 0 ? `${hours}:${String(minutes).padStart(2, '0')}:${tail}` : `${minutes}:${tail}`
}

function twelveHour(hour: number, minute: string): string {
  return `${hour % 12 || 12}:${minute} ${hour < 12 ? 'AM' : 'PM'}`
}
