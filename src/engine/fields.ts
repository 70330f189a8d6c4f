// Reads numbers and times in a device's text. Other text becomes NaN, and any comparison with NaN is false.

export function decimal(text = ''): number {
  const number = Number.parseFloat(text)
  return Number.isFinite(number) ? number : Number.NaN
}

export const whole = (text = '') => Math.trunc(decimal(text))

/** Year, month, day, hour, minute and second of a device's clock, which runs in UTC. NaN for a time that there isn't, such as 31 February. */
export function utcTime(parts: number[]): number {
  const [year, month, day, hour, minute, second] = parts
  const at = Date.UTC(year, month - 1, day, hour, minute, second)
  const numbers = new Date(at).toISOString().split(/\D/, 6).map(Number)
  return numbers.join() === parts.join() ? at : Number.NaN
}

export const isOnEarth = (lat: number, lon: number) => Math.abs(lat) <= 90 && Math.abs(lon) <= 180
