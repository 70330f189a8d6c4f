// The driver corrects a past day, his carrier hears it, and the answer is lost. Then the app is killed, and his office says otherwise.
import { expect, test } from 'vitest'
import { UPDATE_DAILY_MANIFEST } from '../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { declare } from '../carrier/holdings.ts'
import { steppedTime } from '../time.ts'
import { newHandset, startApp } from './startApp.ts'

test.each([
  ['the document that he corrected', { isHeard: true, document: 'BOL 3', stands: 'BOL 3' }],
  ['nothing, and his word has never arrived', { isHeard: false, document: undefined, stands: 'BOL 2' }],
])('after a kill the office has changed %s', async (_, { isHeard, document, stands }) => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  let app = await startApp(tablet, carrier)
  await time.passes(20 * SECOND)
  // Awaiting this would hang, because `signIn` waits at the time zone question until `choosesZone`
  // is called below. The second in between lets that page open, without which `choosesZone` does
  // nothing.
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(2 * MINUTE)

  carrier.suffer({ kind: isHeard ? 'loses replies' : 'down', command: UPDATE_DAILY_MANIFEST })
  const day = dayDelta(todayMidnight(), -2)
  const { openPastManifest } = await app.hands()
  const page = openPastManifest(day)
  page.fieldOf('document')['onUpdate:modelValue']('BOL 2')
  void page.exit()
  await time.passes(10 * SECOND)
  const { id } = carrier.driver('Dale')
  // With lost replies the carrier has stored BOL 2 although the app never heard so; while it is
  // down, nothing has arrived.
  expect(carrier.holdings.days[id]?.[day]?.ROUTETRACKINGID).toBe(isHeard ? 'BOL 2' : undefined)
  app.life.ends()
  // Declared after the kill, so that only the next run can learn of BOL 3.
  if (document) declare(carrier.holdings, id, day, { ROUTETRACKINGID: document })
  carrier.suffer()

  app = await startApp(tablet, carrier)
  await time.passes(5 * MINUTE)
  // Each run has its own modules, so `hands` must be asked of the new app.
  const { entriesOf } = await app.hands()
  // App and carrier must agree: on BOL 3, because BOL 2 had arrived and the office spoke later, or
  // on BOL 2, which had waited on the tablet.
  expect([entriesOf(day).document, carrier.holdings.days[id][day].ROUTETRACKINGID]).toEqual([stands, stands])
})
