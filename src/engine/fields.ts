// Reads numbers and times in a device's text. Other text becomes NaN, and any comparison with NaN is false.

export function decimal(text = ''): number {
  const number = Number.parseFloat(text)
  return Number.isFinite(number) ? number : Number.NaN
}

export const whole = (text = '') => Math.trunc(decimal(text))

/** Year, month, day, hour, minute and second of a device's clock, which runs in UTC. */
export function utcTime([year, month, day, hour, minute, second]: number[]): number {
  const isDate =
    month >= 1 && month <= 12 && day >= 1 && Date.UTC(year, month - 1, day) < Date.UTC(year, month)
  const isTime = hour < 24 && minute < 60 && second <= 60
  return isDate && isTime ? Date.UTC(year, month - 1, day, hour, minute, second) : Number.NaN
}

export const isOnEarth = (lat: number, lon: number) => Math.abs(lat) <= 90 && Math.abs(lon) <= 180
