import { type Component, h } from 'vue'
import { setConfigID } from '../../config/settings.ts'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { display } from '../../records/app/display.ts'
import { timeZoneOf } from '../../records/app/timezoneList.ts'
import { lastGlance } from '../signedIn.ts'
import HomeGlance from './HomeGlance.vue'

/** What a signed-in driver sees until his home page is there. It is read by these few settings until all are there. */
export function firstSight(): Component | undefined {
  const glance = lastGlance()
  if (!glance) return undefined
  const { HOME_TIMEZONE, HOME_COUNTRY, CURRENT_LANGUAGE } = glance.settings
  const zone = timeZoneOf(HOME_TIMEZONE)
  if (zone) setHomeTimeZone(zone.standardOffset, zone.noDst)
  setConfigID('HOME_COUNTRY', HOME_COUNTRY)
  setConfigID('CURRENT_LANGUAGE', CURRENT_LANGUAGE)
  display.isNight = glance.isNight
  return () => h(HomeGlance, { glance })
}
