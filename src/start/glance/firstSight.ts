import { type Component, h, onErrorCaptured, ref } from 'vue'
import { setConfigID } from '../../config/settings.ts'
import BusyOverlay from '../../core/screen/prompts/BusyOverlay.vue'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { beginIn } from '../../i18n/language.ts'
import { display } from '../../records/app/display.ts'
import { timeZoneOf } from '../../records/app/timezoneList.ts'
import { lastGlance } from '../signedIn.ts'
import type { Glance } from './glance.ts'
import HomeGlance from './HomeGlance.vue'

/** What a signed-in driver sees until his home page is there. It is read by these few settings until all are there. */
export async function firstSight(): Promise<Component | undefined> {
  const glance = lastGlance()
  if (!glance) return undefined
  const { HOME_TIMEZONE, HOME_COUNTRY, CURRENT_LANGUAGE } = glance.settings
  const zone = timeZoneOf(HOME_TIMEZONE)
  if (zone) setHomeTimeZone(zone.standardOffset, zone.noDst)
  setConfigID('HOME_COUNTRY', HOME_COUNTRY)
  setConfigID('CURRENT_LANGUAGE', CURRENT_LANGUAGE)
  display.isNight = glance.isNight
  await beginIn(CURRENT_LANGUAGE)
  return sightOf(glance)
}

/** A fault in it ends the sight, not the start. */
const sightOf = (glance: Glance): Component => ({
  setup() {
    const isBroken = ref(false)
    onErrorCaptured((fault) => {
      console.warn('The first sight ended', fault)
      isBroken.value = true
      return false
    })
    return () => (isBroken.value ? h(BusyOverlay) : h(HomeGlance, { glance }))
  },
})
