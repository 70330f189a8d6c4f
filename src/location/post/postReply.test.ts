/*
 * Replies of the carrier are fed straight to hearReply, and all that it sets off lands in one
 * list. Wishes for the pairing, calls for the job list and news of the co-driver share that list,
 * so a test checks their order and that nothing else came. The setup gives the tablet a known
 * pairing, against which a reply counts as news or not.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { colleagueNoticed } from '../coDriver.ts'
import { getPostKey } from './postFields.ts'
import { hearReply, jobListWanted, pairingWished } from './postReply.ts'

let time: SteppedTime
let heard: unknown[]

beforeEach(async () => {
  time = steppedTime('2026-05-04T08:00')
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  // Wishes are dropped until the pairing is loaded. With 60 minutes and one hour in force, a reply
  // that repeats them must stay silent.
  Object.assign(tabletPair, { loaded: true, pingMinutes: 60, connectLoggedOut: HOUR })
  heard = []
  onTestFinished(pairingWished.on((wish) => heard.push(wish)))
  onTestFinished(jobListWanted.on(() => heard.push('jobs')))
  onTestFinished(colleagueNoticed.on((news) => heard.push(news)))
})

// The items of S are the kind, ping minutes, a time in milliseconds and whether the co-driver
// drives. So 5400000 is 90 minutes, and the item left empty beside it keeps its 60. A zero keeps
// the old value too, and kind 12 brings nothing, not even jobs.
test.each([
  { reply: { S: '11,30,,' }, wishes: [{ pingMinutes: 30, connectLoggedOut: HOUR }] },
  { reply: { S: '11,,5400000' }, wishes: [{ pingMinutes: 60, connectLoggedOut: 90 * MINUTE }] },
  { reply: { S: '11,60,3600000,0' }, wishes: [] },
  { reply: { S: '11,0,0' }, wishes: [] },
  { reply: { S: '11,30,0' }, wishes: [{ pingMinutes: 30, connectLoggedOut: HOUR }] },
  { reply: { S: '12,30,90,1', UpdateJobs: 1 }, wishes: [] },
  { reply: { S: '11,,,1' }, wishes: ['drives'] },
  { reply: { S: '11,,,', UpdateJobs: 1 }, wishes: ['jobs', 'jobs'] },
  { reply: { UpdateJobs: 1 }, wishes: [] },
  { reply: null, wishes: [] },
])('the carrier answers a position with $reply', async ({ reply, wishes }) => {
  hearReply(JSON.stringify(reply), getPostKey())
  // Jobs are called for at once and again after a minute, so two minutes let the second call into
  // the list.
  await time.passes(2 * MINUTE)
  expect(heard).toEqual(wishes)
})

test('a Wi-Fi login page is no answer, and of a co-driver who drives only the news count', async () => {
  const [drives, stands] = ['{"S":"11,,,1"}', '{"S":"11,,,0"}']
  // The login page has no S and ends at the check of the kind. Of the five replies after it, the
  // second and fourth repeat what is known, which leaves three pieces of news.
  for (const reply of ['<html>Welcome</html>', drives, drives, stands, stands, drives])
    hearReply(reply, getPostKey())
  expect(heard).toEqual(['drives', 'stopped', 'drives'])
})
