import { getTimes } from 'suncalc'

/** `always up` and `always down` happen near the pole, in summer and in winter. */
export type SunTimes = { sunrise: number; sunset: number } | 'always up' | 'always down'

/** Sunrise and sunset of the day at that place whose noon is nearest to `time`. The home terminal may have another date. */
export function sunTimes(time: number, lat: number, lon: number): SunTimes {
  const { sunrise, sunset, alwaysUp } = getTimes(new Date(time), lat, lon)
  if (sunrise && sunset) return { sunrise: sunrise.valueOf(), sunset: sunset.valueOf() }
  return alwaysUp ? 'always up' : 'always down'
}

export function isDark(time: number, sun: SunTimes): boolean {
  if (typeof sun === 'string') return sun === 'always down'
  return time < sun.sunrise || time > sun.sunset
}
