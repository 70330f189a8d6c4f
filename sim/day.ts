import { onTestFinished } from 'vitest'
import { setHomeTimeZone, todayMidnight } from '../src/core/clock.ts'
import { cancelAll } from '../src/core/timers.ts'
import { readDay } from '../src/elog/changeDay.ts'
import { isDutyRow } from '../src/elog/dayRows.ts'
import { textOf } from '../src/elog/testLog.ts'
import { setCurrentDuty } from '../src/recording/dutyChange.ts'
import { startUpdateElog } from '../src/recording/minuteUpdate.ts'
import { isTodayReady } from '../src/recording/todayReady.ts'
import { ON_DUTY } from '../src/records/elogRow.ts'
import { logLoading } from '../src/records/logLoading.ts'
import { startUploads } from '../src/upload/startUploads.ts'
import { openCarrier } from './carrier/carrier.ts'
import { firstDrivers } from './carrier/company.ts'
import { driverPhone, signIn } from './carrier/driverPhone.ts'
import { steppedTime } from './time.ts'
import { simulatedTruck } from './truck/truck.ts'

/** A day at the carrier's, for tests that tell a story: somebody is signed in, and the truck stands in the yard. */
export async function simulatedDay({ who = 'Dale', from = '2026-06-10T07:00' } = {}) {
  const { zone } = firstDrivers().find(({ name }) => name.startsWith(who))!
  setHomeTimeZone(zone.standardOffset, zone.noDst)
  const time = steppedTime(from)
  onTestFinished(cancelAll)

  const server = openCarrier()
  const person = server.driver(who)
  const phone = await driverPhone(server)
  signIn(person)
  startUploads()
  logLoading.downloadEldDay = -1
  await isTodayReady()
  await startUpdateElog()

  return {
    time,
    phone,
    truck: simulatedTruck(phone.position.moveTo),
    driver: {
      goes: setCurrentDuty,
      answers: phone.dialogs.answer,
      /** Today's log as one reads it: `off 0-6, on 6-8:30`. */
      async log() {
        const today = todayMidnight()
        return textOf((await readDay(today)).filter(isDutyRow), today)
      },
    },
    server: {
      ...server,
      goesAway: () => server.suffer({ kind: 'down' }),
      comesBack: () => server.suffer(),
      /** What it knows of the driver's day. */
      duties: () =>
        server.holdings.logs[person.id]
          .filter(({ STARTTIME, DUTYSTATUS }) => STARTTIME >= todayMidnight() && DUTYSTATUS <= ON_DUTY)
          .map(({ DUTYSTATUS }) => DUTYSTATUS),
    },
  }
}
