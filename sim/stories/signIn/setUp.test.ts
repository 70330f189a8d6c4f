/*
 * Mixes quick set-ups, changes of country, troubles of the carrier, reloads of the settings and
 * restarts of the app in a random order, and expects the driver's last choices on the phone and at
 * the carrier. dalesPhone prepares both sides and returns the handles to them. The test notes each
 * choice in chosen as it is made, and compares only after the carrier has recovered and two more
 * minutes have passed.
 */
import { expect, test } from 'vitest'
import { configNumber } from '../../../src/config/settings.ts'
import { loadMemorySnapShot } from '../../../src/config/snapshot/loadMemorySnapShot.ts'
import { storeJobState } from '../../../src/config/snapshot/storeJobState.ts'
import { loadSettings } from '../../../src/config/store/loadSettings.ts'
import { resetRecords } from '../../../src/core/record.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { cancelAll } from '../../../src/core/time/timers.ts'
import { setCurrentCountryRules } from '../../../src/hos/rules/switchCountry.ts'
import { doneQuickStart } from '../../../src/login/setUp/doneQuickStart.ts'
import { endQuickSetup } from '../../../src/login/setUp/endQuickSetup.ts'
import { openQuickSetup } from '../../../src/login/setUp/openQuickSetup.ts'
import { storeOption } from '../../../src/login/setUp/options/options.ts'
import { getELDSummary } from '../../../src/papers/summaries/daySummaries.ts'
import { lte } from '../../../src/records/carrier/lte.ts'
import { loadMobileSettings, loadStartUpSettings } from '../../../src/server/mobileSettings.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { driverPhone, signIn } from '../../carrier/driverPhone.ts'
import { randomFrom } from '../../random.ts'
import { steppedTime } from '../../time.ts'

/** Dale has worked with this phone before. */
async function dalesPhone() {
  const time = steppedTime('2026-03-10T08:00')
  const carrier = openCarrier()
  const dale = carrier.driver('Dale')
  await driverPhone(carrier)

  async function startsWork() {
    signIn(dale)
    await loadMemorySnapShot()
    // Not awaited, so its reply may arrive in the midst of whichever event comes next.
    void loadStartUpSettings()
  }
  await startsWork()
  await Promise.all([getELDSummary(), loadMobileSettings()])
  await storeJobState('forced')
  return {
    time,
    carrier,
    async isKilled() {
      // Without this, timers of the old run would go on firing into the records of the new one.
      cancelAll()
      resetRecords()
      await loadSettings()
      await startsWork()
    },
    /** The driver's choices, as the phone has them and as the carrier does. */
    choices() {
      const { rules, profile } = carrier.holdings.profiles[dale.id]
      return [
        { country: configNumber('RULE_COUNTRY'), days: configNumber('DAYS_CERT_REQ'), city: lte.companyCity },
        { country: rules?.Country, days: profile?.DaysBackCertifyRequired, city: profile?.companyCity },
      ]
    },
  }
}

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1)

test.each(SEEDS)(
  'in whatever order he chooses, the phone asks and starts again, his choices count on both sides (%i)',
  async (seed) => {
    const { chance, below, oneOf } = randomFrom(seed)
    const { time, carrier, isKilled, choices } = await dalesPhone()
    // The last setsUp replaces days and city in any case. The country stays 0 unless its event is
    // drawn, so 0 has to be what both sides begin with.
    const chosen = { country: 0, days: 15, city: 'Joplin' }

    async function setsUp() {
      openQuickSetup(false)
      await time.passes(below(10) * SECOND)
      // Days from 1 to 9 and these towns differ from the 15 and the Joplin above, so a choice that
      // got lost can't pass for one that was kept.
      Object.assign(chosen, { days: 1 + below(9), city: oneOf(['Carthage', 'Neosho', 'Monett']) })
      storeOption('DAYS_CERT_REQ', chosen.days)
      lte.companyCity = chosen.city
      await time.passes(below(10) * SECOND)
      await doneQuickStart()
      endQuickSetup()
    }
    const events = [
      setsUp,
      async () => {
        chosen.country = below(2)
        await setCurrentCountryRules(chosen.country ? 1 : 0, chosen.country ? 3 : 2)
      },
      () =>
        carrier.suffer({ kind: oneOf(['slow', 'down', 'loses replies']), ms: below(25) * SECOND, times: 2 }),
      () => void loadMobileSettings(),
      isKilled,
    ]
    for (let count = 0; count < 12; count++) {
      await oneOf(events)()
      // In about three of ten cases the next event follows at once, and so may meet requests that
      // are still under way, such as a restart right after a reload.
      if (chance(70)) await time.passes(below(30) * SECOND)
    }
    await setsUp()
    carrier.suffer()
    await time.passes(MINUTE)
    // After a minute for what still waits to go up, the phone reads the carrier's settings once
    // more: an old value there would now replace his choice and show in the comparison.
    void loadMobileSettings()
    await time.passes(MINUTE)
    expect(choices()).toEqual([chosen, chosen])
  },
)
