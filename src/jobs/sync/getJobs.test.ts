import { expect, onTestFinished, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { jobList } from '../../records/route/jobList.ts'
import type { Reply } from '../../server/request.ts'
import { getFirstJobs, getJobs, WHOLE_LIST } from './getJobs.ts'
import { keyRevoked } from './wishes.ts'

test('by itself the list is asked for once a minute; by name at any time', async () => {
  const { asked, time } = await office()
  await getJobs()
  await time.passes(30 * SECOND)
  await getJobs()
  await getJobs(WHOLE_LIST)
  await time.passes(MINUTE)
  await getJobs()
  expect(asked.map(({ FORCEGET }) => FORCEGET)).toEqual(['F', 'T', 'F'])
})

test('the list that was asked for last counts, however slow the earlier one was, and however many want it', async () => {
  const day = await office()
  const { server } = day.phone.http
  const stop = { RouteID: 9, RouteDetailID: 101, JobID: 10, ScheduleDate: '2026-06-10', JobName: 'Mill' }
  day.phone.http.server = async (url, body) => {
    const CheckNum = day.asked.length === 0 ? '' : '4471'
    day.says = { NOCHANGE: 'F', JOBS: [{ ...stop, CheckNum }] }
    const answer = await server(url, body)
    if (!CheckNum) await wait(20 * SECOND)
    return answer
  }
  void getJobs(WHOLE_LIST)
  await day.time.passes(SECOND)
  for (let times = 0; times < 3; times++) void getJobs(WHOLE_LIST)
  await day.time.passes(MINUTE)
  expect([day.asked.length, jobList.joblistAll.map(({ CheckNum }) => CheckNum)]).toEqual([2, ['4471']])
})

test('after an answer that got lost the whole list comes, as the office tells a new route once', async () => {
  const { phone, asked, time } = await office()
  const { server } = phone.http
  const asks = async () => {
    await getJobs()
    await time.passes(MINUTE)
  }
  phone.http.server = () => undefined
  await asks()
  phone.http.server = server
  await asks()
  phone.network.switchTo('none')
  await asks()
  phone.network.switchTo('4g')
  await asks()
  expect(asked.map(({ FORCEGET }) => FORCEGET)).toEqual(['T', 'F'])
})

test('the first list is asked for until the carrier gives one', async () => {
  const day = await office()
  day.says = { KEYSTATUS: 'NONE' }
  void getFirstJobs()
  await day.time.passes(12 * SECOND)
  day.says = {}
  await day.time.passes(MINUTE)
  expect(day.asked).toHaveLength(4)
})

test('the office hears of a pairing, a rating and the debug text once, and of what came meanwhile the next time', async () => {
  const day = await office()
  Object.assign(pairingReport, { fobIDAssign: 'V2-0815', fobIDTruck: 41 })
  Object.assign(officeMessages, { ratingScheduleID: 7, ratingResponse: 'Great' })
  deviceTalk.iOSixDebugResponse = 'boot;'
  day.meanwhile = async () => {
    Object.assign(pairingReport, { fobIDAssign: '-1', fobIDTruck: 41 })
    deviceTalk.iOSixDebugResponse += 'link;'
  }
  await getJobs(WHOLE_LIST)
  day.meanwhile = async () => undefined
  await getJobs(WHOLE_LIST)
  await getJobs(WHOLE_LIST)

  const told = day.asked.map((fields) => [
    fields.FOB_ID_ASSIGN,
    fields.RATINGID,
    fields.IOSIX_DEBUG,
    fields.RESET_OFFICE_LOGS,
  ])
  expect(told).toEqual([
    ['V2-0815', 7, 'boot;', 1],
    ['-1', undefined, 'link;', 0],
    ['', undefined, '', 0],
  ])
  const notes = await db.read<{ msg: string }>(
    "SELECT msg FROM eventlog WHERE msg LIKE 'Plugin%' ORDER BY rectime",
  )
  expect(notes.map(({ msg }) => msg)).toEqual([
    expect.stringContaining('Plugin (V2-0815) was detected in this Tractor'),
    expect.stringContaining('Plugin has been unpaired for'),
  ])
})

test('a phone tells its pairing only while it has a truck', async () => {
  const { asked } = await office()
  await getJobs(WHOLE_LIST)
  Object.assign(tabletPair, { loaded: true, assetID: 41, fobID: '0815' })
  await getJobs(WHOLE_LIST)
  expect(asked.map(({ TABLET_PAIR }) => TABLET_PAIR)).toEqual([
    undefined,
    expect.objectContaining({ assetID: 41, fobID: '0815' }),
  ])
})

test('whose key is rejected nine times in a row signs in again, unless the carrier knows him again before he reads it', async () => {
  const day = await office()
  setLoginStatus(true)
  mobileSettings.ResetDataOnBadUserKey = 1
  let revoked = 0
  onTestFinished(keyRevoked.on(() => revoked++))
  const answers = async (says: Reply | undefined, times = 1) => {
    day.says = says
    for (let time = 0; time < times; time++) await getJobs(WHOLE_LIST)
    return prompt.shown?.modalTitle
  }

  expect(await answers({ KEYSTATUS: 'FAIL' }, 8)).toBeUndefined()
  expect(await answers(undefined)).toBeUndefined()
  expect(await answers({ KEYSTATUS: 'FAIL' }, 9)).toBe('!!! DEVICE CHANGED !!!')
  expect(await answers({})).toBeUndefined()
  await answers({ KEYSTATUS: 'FAIL' }, 9)
  expect(revoked).toBe(0)
  modalButton(1)
  await day.time.settled()
  expect(revoked).toBe(1)
})
