import { getTimes } from 'suncalc'

/** The instants of the day there; or the whole day is as bright, or as dark, as in summer or winter near the pole. */
export type SunTimes = { sunrise: number; sunset: number } | 'always up' | 'always down'

/** Of the day whose noon lies nearest to `time` in that place, whatever day the home terminal has. */
export function sunTimes(time: number, lat: number, lon: number): SunTimes {
  const { sunrise, sunset, alwaysUp } = getTimes(new Date(time), lat, lon)
  if (sunrise && sunset) return { sunrise: sunrise.valueOf(), sunset: sunset.valueOf() }
  return alwaysUp ? 'always up' : 'always down'
}

export function isDark(time: number, sun: SunTimes): boolean {
  if (typeof sun === 'string') return sun === 'always down'
  return time < sun.sunrise || time > sun.sunset
}
