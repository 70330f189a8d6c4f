import { onTestFinished } from 'vitest'
import { storeSettings } from '../src/config/settings.ts'
import { build, buildOf, type EditionFlags } from '../src/core/build.ts'
import { MINUTE } from '../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../src/core/time/clock.ts'
import { cancelAll } from '../src/core/time/timers.ts'
import { nearestPlace } from '../src/data/gazetteer/gazetteer.ts'
import { readDay } from '../src/elog/changeDay.ts'
import { isDutyRow } from '../src/elog/rows/dayRows.ts'
import { textOf } from '../src/elog/testing/testLog.ts'
import { setCurrentDuty } from '../src/recording/dutyChange.ts'
import { timezoneList } from '../src/records/app/timezoneList.ts'
import { ON_DUTY } from '../src/records/log/elogRow.ts'
import { connectParts } from '../src/start/connectParts.ts'
import { startUp } from '../src/start/startUp.ts'
import { openCarrier } from './carrier/carrier.ts'
import { firstDrivers } from './carrier/company.ts'
import { driverPhone, signIn } from './carrier/driverPhone.ts'
import { steppedTime } from './time.ts'
import { simulatedCab } from './truck/cab.ts'
import { type DeviceWish, equip, usesAccessPoint } from './truck/equip.ts'

// The parts of the app learn of each other once, for all tests of a file.
connectParts()
// The places are read before any day begins: stepped time doesn't wait for a file.
await nearestPlace(37, -94)

/**
 * A driver's day, for tests that tell a story: the app has started, the driver is signed in, and the truck stands in the
 * yard. The truck's device is plugged in only with `engineDevice`. `settings` are the carrier's, by the fields of its
 * reply. With `hasNewTruck` nobody has logged the truck's odometer yet.
 */
export async function simulatedDay({
  who = 'Dale',
  from = '2026-06-10T07:00',
  engineDevice = false as DeviceWish,
  settings = {},
  edition = {} as Partial<EditionFlags>,
  hasNewTruck = false,
} = {}) {
  const { zone } = firstDrivers().find(({ name }) => name.startsWith(who))!
  setHomeTimeZone(zone.standardOffset, zone.noDst)
  const time = steppedTime(from)
  // The app starts in the minute before.
  time.sleeps(-MINUTE)
  onTestFinished(cancelAll)

  // A carrier's lists are those of its edition, too.
  Object.assign(build, buildOf(edition))
  const server = openCarrier()
  Object.assign(server.holdings.settings, settings)
  const person = server.driver(who)
  if (hasNewTruck) for (const row of server.holdings.logs[person.id]) row.ODOMETER = 0
  const phone = await driverPhone(server, edition)
  signIn(person)
  const chosen = timezoneList.find(({ standardOffset }) => standardOffset === zone.standardOffset)!
  await storeSettings({ HOME_TIMEZONE: chosen.tzSetting })
  const cab = simulatedCab()
  cab.carries(phone)
  if (engineDevice) equip(cab, server, engineDevice)
  // These devices need a phone that joins their network by itself. Android does so up to version 9.
  if (usesAccessPoint(cab.device.make)) phone.device.is.version = '9'
  const started = startUp()
  await time.passes(MINUTE)
  await started

  return {
    time,
    phone,
    cab,
    truck: cab.truck,
    device: cab.device,
    driver: {
      goes: setCurrentDuty,
      answers: phone.dialogs.answer,
      /** Today's log as text, for example `off 0-6, on 6-8:30`. */
      async log() {
        const today = todayMidnight()
        return textOf((await readDay(today)).filter(isDutyRow), today)
      },
    },
    server: {
      ...server,
      goesAway: () => server.suffer({ kind: 'down' }),
      comesBack: () => server.suffer(),
      /** The duties that the carrier knows of the driver's day. */
      duties: () =>
        server.holdings.logs[person.id]
          .filter(({ STARTTIME, DUTYSTATUS }) => STARTTIME >= todayMidnight() && DUTYSTATUS <= ON_DUTY)
          .map(({ DUTYSTATUS }) => DUTYSTATUS),
    },
  }
}
