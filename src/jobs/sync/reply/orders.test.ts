/*
 * Tests what the fields of the office's answer bring about on the phone. Each test opens a
 * simulated office, sets its answer with `says` and lets `getJobs` fetch it, so the whole way from
 * the request to the records and signals is run. Signals are gathered with `heard`, which has to
 * be called before the answer comes. Limits of minutes and hours are tested by letting the
 * simulated time pass.
 */
import { expect, onTestFinished, test } from 'vitest'
import { office } from '../../../../sim/office.ts'
import { banner } from '../../../config/notices.ts'
import { configNumber } from '../../../config/settings.ts'
import type { Signal } from '../../../core/signal.ts'
import { HOUR, MINUTE, SECOND } from '../../../core/text/units.ts'
import { changeDay, readDay } from '../../../elog/changeDay.ts'
import { DAY, rowsOf } from '../../../elog/testing/testLog.ts'
import { saveGPSPoint } from '../../../location/motionSpeed.ts'
import { appUpdate } from '../../../records/app/appUpdate.ts'
import { carrierKeys } from '../../../records/carrier/carrierKeys.ts'
import { officeMessages } from '../../../records/carrier/officeMessages.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { engineTuning } from '../../../records/engine/engineTuning.ts'
import { malfunctions } from '../../../records/engine/malfunctions.ts'
import { logLoading } from '../../../records/log/logLoading.ts'
import { routeData } from '../../../records/route/routeData.ts'
import type { Reply } from '../../../server/request.ts'
import { getJobs, WHOLE_LIST } from '../getJobs.ts'
import { commandCame, logoutWished, restartWished, updateReady } from '../wishes.ts'

/**
 * The list is returned while still empty and grows with each signal, so a test can look at it at
 * the end. What `on` returns is run when the test is over.
 */
function heard<T>(signal: Signal<T>): T[] {
  const news: T[] = []
  onTestFinished(signal.on((one) => news.push(one)))
  return news
}

async function day() {
  const opened = await office()
  return {
    ...opened,
    // `WHOLE_LIST` lifts the limit of once a minute, without which a second answer in the same
    // test would never be asked for. Some work is started without being awaited, hence the wait
    // until all has settled.
    async says(reply: Reply) {
      opened.says = reply
      await getJobs(WHOLE_LIST)
      await opened.time.settled()
    },
  }
}

// Only the first case has at least two phones on the phone's own truck, 17. One phone, another
// truck or no field at all give 0.
test.each([
  { MTC: '17|2', count: 2 },
  { MTC: '17|1', count: 0 },
  { MTC: '23|3', count: 0 },
  { MTC: undefined, count: 0 },
])('other phones that claim the truck: $MTC', async ({ MTC, count }) => {
  const { says } = await day()
  Object.assign(routeData, { routeTractorID: 17 })
  // No case expects 5, so a 0 proves that the old count was cleared.
  malfunctions.multipleTruckAssignedCheck = 5
  await says({ MTC })
  expect(malfunctions.multipleTruckAssignedCheck).toBe(count)
})

test('what the office leaves out stays, but for what it always tells', async () => {
  const { says } = await day()
  const lasting = { engineSpeedThreshold: 12, HistoryRecordCount: 0 }
  await says({ allowPCToDrive: 1, COMPANYKEY: 'key', UNREADMESSAGECOUNT: 3, ...lasting })
  expect(configNumber('ALLOW_PC_TO_DRIVE')).toBe(1)
  // Null counts as not sent: the threshold stays 12. The fields checked first are missing here,
  // and fall back to 0, an empty key and -1.
  await says({ engineSpeedThreshold: null })
  expect([configNumber('ALLOW_PC_TO_DRIVE'), carrierKeys.CompanyKey, officeMessages.messagesWaiting]).toEqual(
    [0, '', -1],
  )
  expect([configNumber('ENGINE_SPEED_THRESHOLD'), engineTuning.HistoryRecordCount]).toEqual([12, 0])
})

test('log days that the office misses go up once more, once in four hours', async () => {
  const { says, time } = await day()
  // The day gets two rows, both marked as uploaded. A later count of 2 therefore means that the
  // whole day is queued again.
  await changeDay(
    DAY,
    (rows) => ({
      inserts: rowsOf('off 0-6, on 6-9').map((row) => ({ ...row, uploaded: 1 })),
      updates: [],
      deletes: rows,
    }),
    { asGiven: true },
  )
  const unsent = async () => (await readDay(DAY)).filter(({ uploaded }) => uploaded !== 1).length
  const send = () =>
    changeDay(
      DAY,
      (rows) => ({ inserts: [], updates: rows.map((row) => ({ ...row, uploaded: 1 })), deletes: [] }),
      { asGiven: true },
    )

  await says({ MEF: [DAY] })
  expect(await unsent()).toBe(2)
  await send()
  // The same order within the four hours changes nothing, so the count stays at 0.
  await says({ MEF: [DAY] })
  expect(await unsent()).toBe(0)
  await time.passes(4 * HOUR + SECOND)
  await says({ MEF: [DAY] })
  expect(await unsent()).toBe(2)
})

test('nobody is logged out on the road', async () => {
  const { says } = await day()
  const logouts = heard(logoutWished)
  const fix = { lon: -94, accuracyMeters: 10, speedMetersPerSecond: 20 }
  // The fixes lie 0.006 degrees of latitude apart, about 670 metres in 30 seconds. That is some 50
  // mph, far above the 5 mph below which a log-out is allowed.
  for (const ago of [60, 30, 0]) saveGPSPoint({ ...fix, at: Date.now() - ago * SECOND, lat: 37 - ago / 5000 })
  await says({ ForceLogout: 2 })
  expect(logouts).toEqual([])
})

test('a log-out reaches a driver who stands', async () => {
  const { says } = await day()
  const logouts = heard(logoutWished)
  // The kind comes as text here and is passed on as a number.
  await says({ ForceLogout: '2' })
  expect(logouts).toEqual([{ seconds: 60, kind: 2 }])
})

test('an update is offered once a run, and only with its package on the phone', async () => {
  const { phone, says, time } = await day()
  const offers = heard(updateReady)
  appUpdate.updateAppFromServer = true
  // Without the package, the version is still noted, 612 as 6120, but no offer is made. The failed
  // try doesn't use up the one offer of the run.
  phone.http.download = async () => ({ ok: false, why: 'no answer', status: 0, detail: '' })
  await says({ APP_UPDATE_VER: '612' })
  await time.passes(2 * MINUTE)
  expect([appUpdate.updateAppVer, appUpdate.updateAppDownloaded, offers.length]).toEqual([6120, false, 0])

  const fetched: string[] = []
  phone.http.download = async (url, to) => {
    fetched.push(url)
    await phone.files.write(to, 'package')
    return { ok: true, value: '' }
  }
  // Two equal answers must give one download and one offer. The two minutes that follow outlast
  // the minute by which the offer is delayed.
  for (const _ of [1, 2]) await says({ APP_UPDATE_VER: '612' })
  await time.passes(2 * MINUTE)
  expect([fetched, offers.length]).toEqual([['https://eld.vexaeld.example/app/v612.apk'], 1])
})

test('notices are shown, the last one longest; commands of the support are carried out and not shown', async () => {
  const { says } = await day()
  const commands = heard(commandCame)
  const long = `<b>${'x'.repeat(400)}</b>`
  await says({
    PROMESSAGES: [{ Message: 'Snow on I-80' }, { Message: '!!CMD|3', MessageID: '7' }, { Message: long }],
  })
  // The id sent as text arrives as a number.
  expect(commands).toMatchObject([{ Message: '!!CMD|3', MessageID: 7 }])
  // The last notice is the one left: its tags are gone, and 297 of its 400 letters remain before
  // the dots.
  expect(banner.notificationMessage).toBe(`${'x'.repeat(297)} . . .`)
})

test('orders count also with an answer that refuses the driver', async () => {
  const { says } = await day()
  const restarts = heard(restartWished)
  // This answer refuses the driver, yet its restart and its reload count. The null in the next one
  // doesn't take the reload back.
  await says({ KEYSTATUS: 'NONE', RestartApp: '6', ReloadELDFromServer: 1 })
  await says({ RestartApp: 1, ReloadELDFromServer: null })
  await says({ RestartApp: 5 })
  // No restart has this number, so no signal comes of it.
  await says({ RestartApp: 99 })
  expect([restarts, logLoading.ReloadELDFromServer, engineLink.isBleResetOrdered]).toEqual([
    ['now', 'when idle'],
    true,
    true,
  ])
})
