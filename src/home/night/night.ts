// After sunset the screen must not dazzle the driver in his cab.
import { configNumber, isConfigTrue, setConfigSettingsStr } from '../../config/settings.ts'
import { usualBrightness } from '../../core/handset.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf } from '../../core/time/clock.ts'
import { phone } from '../../platform/phone.ts'
import { display } from '../../records/app/display.ts'
import { roadside } from '../../records/log/roadside.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { isDark, type SunTimes, sunTimes } from './sun.ts'

/** Dims the screen by night. If the driver has switched that off, a dim screen gets its usual brightness back. An officer's view stays as it is. */
export async function checkForNight(): Promise<void> {
  const brightness = await usualBrightness()
  const detects = isConfigTrue('AUTO_NIGHT_DETECT')
  if (roadside.startedRecap || !(detects || display.isNight)) return
  display.isNight = detects && nightColor()
  phone.screen.setBrightness(display.isNight ? display.dimLevel : brightness)
}

/** Until the phone has a position, the sunset and sunrise of the last run count. */
function nightColor(): boolean {
  const now = Date.now()
  const { lat, lon } = lastPosition
  if (lat === 0 && lon === 0) return isInLastNight(now)
  const sun = sunTimes(now, lat, lon)
  setSunriseSunset(sun)
  return isDark(now, sun)
}

const clockTime = (time: number) => {
  const { hour, minute } = calendarOf(time)
  return hour * HOUR + minute * MINUTE
}

/** Stores them as times of day by the home terminal's clock: 21:04 as 21:04 after midnight. */
function setSunriseSunset(sun: SunTimes): void {
  const [start, end] =
    typeof sun === 'string'
      ? [0, sun === 'always down' ? DAY_UNIX : 0]
      : [clockTime(sun.sunset), clockTime(sun.sunrise)]
  void setConfigSettingsStr('NIGHT_START', start)
  void setConfigSettingsStr('NIGHT_END', end)
}

function isInLastNight(now: number): boolean {
  const [start, end] = [configNumber('NIGHT_START'), configNumber('NIGHT_END')]
  const time = clockTime(now)
  return start <= end ? start < time && time < end : start < time || time < end
}
