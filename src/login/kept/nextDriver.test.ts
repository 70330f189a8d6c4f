/*
 * Plays several drivers taking turns on one phone, and checks what passes to the next one, what is
 * held back, and what goes up once its owner returns. `tablet` gives a test one carrier and one
 * handset; `signIn` and `signOut` start the app anew on them, so what outlives a turn lies in the
 * handset's storage or with the carrier. Functions of the app have to be taken from `thisRun`
 * again after such a start. Time moves by `time.passes` and `time.sleeps`, and the results are
 * mostly read from `carrier.holdings`.
 */
import { expect, test, vi } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { type App, newHandset, startApp } from '../../../sim/restart/startApp.ts'
import { steppedTime } from '../../../sim/time.ts'
import { GET_MOBILE_SETTINGS, STORE_SIGNATURE_FROM_PHONE } from '../../core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused } from '../../platform/tried.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

const [, , CENTRAL] = timezoneList

/** Of the run that was started last. */
const thisRun = async () => ({
  ...(await import('../../config/settings.ts')),
  ...(await import('../../records/app/gates.ts')),
  ...(await import('../../records/route/billingTimer.ts')),
  ...(await import('../../recording/popup/certificationGates.ts')),
  ...(await import('../login.ts')),
  ...(await import('../signIn.ts')),
  ...(await import('../agreement/userAgreement.ts')),
  ...(await import('../../inspection/record/form.ts')),
  ...(await import('../../inspection/record/saveInspection.ts')),
  ...(await import('../../inspection/record/vehicleSignature.ts')),
  ...(await import('../../jobs/delivery/deliveryRow.ts')),
  ...(await import('../../jobs/billing/billingTimer.ts')),
  ...(await import('../../jobs/times/stopReports.ts')),
})

/**
 * The functions it returns share one clock, carrier and handset, so a trouble set on the carrier
 * lasts across starts until it is replaced or ended.
 */
function tablet() {
  const time = steppedTime('2026-06-10T08:00')
  const [carrier, handset] = [openCarrier(), newHandset()]

  async function start() {
    const app = await startApp(handset, carrier)
    await time.passes(10 * SECOND)
    return app
  }
  // Goes through `askToLogin` and `signInWith` itself, so that `inReply` can override fields of
  // the carrier's reply. An answer other than 'accepted' throws at once, before a test goes on
  // with nobody signed in. `signInWith` isn't awaited, as the zone is chosen while it runs.
  async function signIn(name: string, inReply = {}): Promise<App> {
    const app = await start()
    const { askToLogin, signInWith } = await thisRun()
    const answer = await askToLogin({ ...carrier.driver(name), retyped: '', isNew: false }, { force: true })
    if (answer.result !== 'accepted') throw new Error(answer.result)
    void signInWith({ ...answer.reply, ...inReply }, { remembersZone: false })
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(MINUTE)
    return app
  }
  // No ordinary log-out, which would send the driver's work first: the app starts while the
  // carrier rejects his key, so his unsent work is still on the phone when he loses it.
  async function signOut(): Promise<void> {
    carrier.suffer({ kind: 'rejects keys' })
    await start()
    // Without an argument this ends the trouble, also an outage that the test had begun earlier.
    // Work held up until then can go out from the next sign-in on.
    carrier.suffer()
  }
  return { time, carrier, start, signIn, signOut }
}

test("one driver's tap times nothing in the next one's log", async () => {
  const { time, carrier, signIn, signOut } = tablet()
  await (await signIn('Renee')).setCurrentDuty(SLEEPER)
  await signOut()
  const { id } = carrier.driver('Dale')
  const last = carrier.holdings.logs[id].at(-1)!
  // The copy starts where the last row ends and lasts an hour, so the carrier's log for this
  // driver reaches beyond `last`.
  carrier.holdings.logs[id].push({ ...last, STARTTIME: last.ENDTIME, ENDTIME: last.ENDTIME + HOUR })

  // The carrier has heard that he is at work, and has no row of it yet.
  time.sleeps(10 * HOUR)
  const { db } = await signIn('Dale', { CurrentActivity: ON_DUTY })
  await time.passes(2 * MINUTE)
  // SQLite's `total` gives 0 when no row matches, where `sum` would give null.
  const [{ onDuty }] = await db.read<{ onDuty: number }>(
    'SELECT total(endtime - starttime) AS onDuty FROM elog WHERE peopleid = ? AND status = ? AND starttime >= ?',
    [id, ON_DUTY, last.ENDTIME],
  )
  // The first driver tapped at about 08:01, and the second signs in ten hours later. Had that tap
  // timed his duty, the total would be near 600 minutes.
  expect(onDuty / MINUTE).toBeLessThan(10)
})

test("the next driver has the phone's settings and none of the last one's, and asks for his own until they come", async () => {
  const { time, carrier, start, signIn, signOut } = tablet()
  const { storeSettings } = await signIn('Renee')
  // One setting for each side of the rule: `MODEM_NAME` belongs to the phone and stays, the other
  // two belong to the driver and must go.
  await storeSettings({ SHORT_HAUL_100_EXCEPTION: 1, LAST_ELD_EMAIL: 'renee@home.example', MODEM_NAME: 'V2' })
  await signOut()

  // Only this command fails. The sign-in itself succeeds, and what is read afterwards can't come
  // from the driver's own settings at the carrier.
  carrier.suffer({ kind: 'down', command: GET_MOBILE_SETTINGS })
  await signIn('Étienne')
  const { configText, isConfigTrue } = await thisRun()
  expect(isConfigTrue('SHORT_HAUL_100_EXCEPTION')).toBe(false)
  expect([configText('LAST_ELD_EMAIL'), configText('MODEM_NAME')]).toEqual(['', 'V2'])

  // A plain restart with his key still accepted. The request must therefore be repeated by the new
  // run, with no further sign-in to set it off.
  await start()
  await time.passes(5 * MINUTE)
  carrier.suffer()
  await time.passes(MINUTE)
  expect((await thisRun()).configNumber('RULE_COUNTRY')).toBe(1)
})

test('the phone still knows by which rules a driver drove, when another one has had it', async () => {
  const { time, signIn, signOut } = tablet()
  await signIn('Renee')
  const { configText, storeSettings } = await thisRun()
  await storeSettings({ SHORT_HAUL_EXCEPTION: 1 })
  await time.passes(6 * MINUTE)
  const known = configText('EARLIER_RULE_CHOICES')
  // Makes sure that the choice was noted at all; otherwise the check on the next driver would pass
  // for nothing.
  expect(known).toContain('"shortHaul16":true')
  await signOut()
  await signIn('Dale')
  expect((await thisRun()).configText('EARLIER_RULE_CHOICES')).not.toContain('"shortHaul16":true')
  await signOut()
  await signIn('Renee')
  // Without its closing character the old text is still found when later entries have been added
  // behind it.
  expect((await thisRun()).configText('EARLIER_RULE_CHOICES')).toContain(known.slice(0, -1))
})

test.each(['before he lost the network', 'only then'])(
  'a new driver who starts offline certifies no day before his first, when he agrees %s',
  async (when) => {
    const { time, carrier, start, signIn } = tablet()
    // Looks up the run at each call, because the app is restarted between the two places where it
    // is used.
    const agrees = async () => void (await thisRun()).agreeToTerms()
    const { storeSettings } = await signIn('Marcus')
    if (when !== 'only then') await agrees()
    await time.passes(MINUTE)
    await storeSettings({ DAYS_CERT_REQ: 0 })

    carrier.suffer({ kind: 'down' })
    const { db, topPage } = await start()
    await db.write('DELETE FROM elog WHERE status = 4')
    // Shows that the agreement outlived the restart in the one case, and is still asked for in the
    // other.
    expect(topPage()).toBe(when === 'only then' ? 'useragreement' : 'home')
    // In the first case he agrees a second time, now offline, and that must not bring up days to
    // certify either.
    await agrees()
    const { checkUncertifiedLogs, gates } = await thisRun()
    expect(await checkUncertifiedLogs()).toEqual([])
    expect(gates.deferredAgreement).toBe(true)
  },
)

test('what waits for the agreement goes on for a driver who agreed earlier, however slow the server is', async () => {
  const { carrier, start, signIn } = tablet()
  await signIn('Dale')
  expect((await thisRun()).gates.deferredAgreement).toBe(true)
  // `start` lets 10 seconds pass, fewer than the 25 that an answer takes. The gate must hence open
  // from what the phone itself remembers, not from a reply.
  carrier.suffer({ kind: 'slow', ms: 25 * SECOND })
  await start()
  expect((await thisRun()).gates.deferredAgreement).toBe(true)
})

test('a signed inspection of a new trailer waits for its driver with all that belongs to it, whoever has the phone meanwhile', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  // Takes a photo, signs and saves, all under one `inspTime`. The same trailer name marks the
  // signature, its file and the inspection, so that the test can tell the two drivers' work apart.
  const inspects = async (app: App, trailerAssetName: string) => {
    const { emptyForm, saveInspection, signVehicleRecord } = await thisRun()
    const inspTime = Date.now()
    await app.pushPage('camera')
    const camera = app.openCameraPage({ dVIRPic: true, picTime: inspTime }, () => '')
    await camera.selectPicture()
    await camera.savePicture()

    // Awaited only further down: it resolves after `signed` has been called, and that callback is
    // found in the options of the page which this call opens.
    const signing = signVehicleRecord(() => inspTime)
    await time.passes(SECOND)
    const filePath: FilePath = `cache/tempfiles/${trailerAssetName}.png`
    await app.phone.files.write(filePath, 'ink')
    const { signed } = app.pageStack.pages.at(-1)!.options as { signed(signature: object): void }
    app.pageStack.pages.pop()
    signed({ dataURL: '', filePath, sigJobContact: trailerAssetName })
    const signedAt = (await signing)!
    const chosen = { assetType: 2, trip: 2, postInspection: 0, trailerAssetName } as const
    void saveInspection({ ...emptyForm({ inspTime }), signedAt, ...chosen })
    await time.passes(MINUTE)
  }

  const app = await signIn('Renee')
  // Begins after the sign-in, which needs the carrier's answer. `signOut` ends it, so the second
  // driver's inspection can go up while the first one's has to wait.
  carrier.suffer({ kind: 'down' })
  await inspects(app, 'Trailer 9001')
  await signOut()
  await inspects(await signIn('Dale'), 'Trailer 9002')
  await time.passes(5 * MINUTE)
  const { received, assets } = carrier.holdings
  // Turns the asset ids received back into trailer names. An id that the carrier doesn't hold
  // would show as undefined, so this also proves that the new trailer was made known.
  const inspected = () =>
    received.vehicleRecords.map(({ ASSETID }) => assets.find(({ ID }) => ID === Number(ASSETID))?.AN)
  expect(inspected()).toEqual(['Trailer 9002'])

  await signOut()
  await signIn('Renee')
  await time.passes(5 * MINUTE)
  expect(inspected()).toEqual(['Trailer 9002', 'Trailer 9001'])
  expect(received.signatures.map(({ JOBCONTACT }) => JOBCONTACT)).toEqual(['Trailer 9002', 'Trailer 9001'])
  expect(received.pictures).toHaveLength(2)
})

test("a driver's unsent delivery waits for him, and the next one has his own at the same stop", async () => {
  const { time, carrier, signIn, signOut } = tablet()
  // For the second driver the empty answer of `waitingDelivery` is the point: a delivery for this
  // very stop already waits on the phone, but it isn't his.
  const delivers = async (name: string, CheckNum: string) => {
    await signIn(name)
    carrier.suffer({ kind: 'down' })
    const { storeDelivery, waitingDelivery } = await thisRun()
    const delivery = { CheckNum, AmountPaid: 0, ContactName: name, StopNotes: '' }
    expect(await waitingDelivery({ RouteDetailID: 7001 })).toEqual({})
    expect(await storeDelivery({ RouteDetailID: 7001, PictureID: 0 }, delivery)).toBe(true)
    await time.passes(SECOND)
    await signOut()
  }
  await delivers('Renee', '11')
  await delivers('Dale', '22')
  await signIn('Renee')
  await time.passes(5 * MINUTE)
  const { signatures } = carrier.holdings.received
  // Check 22 is absent because its driver hasn't signed in again; only the present driver's
  // delivery goes up.
  expect(signatures.map(({ JOBCONTACT, CHECKNUM }) => [JOBCONTACT, CHECKNUM])).toEqual([['Renee', '11']])
})

test.each(['signs out', 'goes home for days'])(
  'the proof of a stop that the office has given another id still finds it when the driver %s before it is sent',
  async (what) => {
    const { time, carrier, signIn, signOut } = tablet()
    const app = await signIn('Renee')
    const renee = carrier.driver('Renee')
    const { RouteDetailID } = app.jobList.joblistAll[1]
    // Holds back the proof alone. The revised route can still reach the phone, so the stop's id
    // changes while the proof waits.
    carrier.suffer({ kind: 'down', command: STORE_SIGNATURE_FROM_PHONE })
    const delivery = { CheckNum: '11', AmountPaid: 0, ContactName: 'Ann Lee', StopNotes: '' }
    await (await thisRun()).storeDelivery({ RouteDetailID, PictureID: 0 }, delivery)
    // Shifts every id of the day by 5000, as from 7001 to 12001. The proof was stored under the
    // old one and has to be sent under the new.
    carrier.revises(renee, todayMidnight(), (items) =>
      items.map((item) => ({ ...item, RouteDetailID: item.RouteDetailID + 5000 })),
    )
    await time.passes(5 * MINUTE)
    // The first branch needs no `carrier.suffer()` of its own, since `signOut` ends the trouble.
    // In the other the phone sleeps for 96 hours with the proof still unsent.
    if (what === 'signs out') {
      await signOut()
      await signIn('Renee')
    } else {
      time.sleeps(4 * 24 * HOUR)
      await time.passes(5 * MINUTE)
      carrier.suffer()
    }
    await time.passes(5 * MINUTE)
    expect(carrier.holdings.received.signatures).toMatchObject([
      { ROUTEDETAILID: String(RouteDetailID + 5000) },
    ])
  },
)

test('a billed time that ran when its driver lost the phone ended with his log, and runs for nobody else', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  await signIn('Renee')
  const { billingTimer, startTimer } = await thisRun()
  billingTimer.jobRateID = 3
  const startedAt = Date.now()
  await startTimer()
  await time.passes(10 * MINUTE)
  await signOut()
  await signIn('Dale')
  expect((await thisRun()).billingTimer.startTimer).toBe(0)
  // Gives a timer that wrongly ran on a whole hour to grow, far more than the last check
  // tolerates.
  await time.passes(HOUR)
  await signOut()

  await signIn('Renee')
  await time.passes(2 * MINUTE)
  const [billed] = carrier.holdings.received.billedTimes
  expect(billed.PEOPLEID).toBe(carrier.driver('Renee').id)
  // A precision of -1 allows a difference of less than 5 minutes, so the billed time must lie
  // between 5 and 15.
  expect((Number(billed.STOPTIMER) - startedAt) / MINUTE).toBeCloseTo(10, -1)
})

test('where he stopped and what he drove wait for a driver whose key is rejected before the carrier has heard it', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const app = await signIn('Renee')
  const { id } = carrier.driver('Renee')
  carrier.suffer({ kind: 'down' })
  const { RouteDetailID } = app.jobList.joblistAll[1]
  void (await thisRun()).setArrival(RouteDetailID)
  Object.assign(app.routeData, { routeTrackingID: 'BOL-4471' })
  await app.saveRouteDetails()
  await time.passes(6 * MINUTE)
  await signOut()

  // Finds the papers by their tracking id and tells under whose id they came. The list is absent
  // as long as the carrier has received none, hence the fallback.
  const senders = () =>
    (carrier.holdings.received.routeDetails ?? [])
      .filter(({ ROUTEDATA }) => (ROUTEDATA as { routeTrackingID: string }).routeTrackingID === 'BOL-4471')
      .map(({ PEOPLEID }) => PEOPLEID)
  await signIn('Dale')
  await time.passes(2 * MINUTE)
  expect(senders()).toEqual([])
  await signOut()
  await signIn('Renee')
  await time.passes(5 * MINUTE)
  const stop = carrier.holdings.routes[id].find((held) => held.RouteDetailID === RouteDetailID)
  // One entry with the first driver's id shows that the papers went up once, and in his name.
  expect([stop?.ItemArrive, senders()]).toEqual([expect.stringContaining('2026-06-10'), [id]])
})

test('nobody signs in over papers that the phone cannot read', async () => {
  const { time, carrier, start, signIn, signOut } = tablet()
  const renee = await signIn('Renee')
  carrier.suffer({ kind: 'down' })
  await renee.saveRouteDetails()
  await signOut()

  const app = await start()
  const { db } = app
  // Taken before the spy replaces it. The mock passes reads of other tables on to this one;
  // through `db.tryRead` it would call itself without end.
  const { tryRead } = db
  const reads = vi
    .spyOn(db, 'tryRead')
    .mockImplementation(async (sql, values) =>
      sql.includes('routedetails') ? refused('failed') : tryRead(sql, values),
    )
  const { askToLogin, signInWith } = await thisRun()
  const answer = await askToLogin({ ...carrier.driver('Dale'), retyped: '', isNew: false }, { force: true })
  if (answer.result !== 'accepted') throw new Error(answer.result)
  const signedIn = signInWith(answer.reply, { remembersZone: false })
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(SECOND)
  expect(await signedIn).toBe('not stored')
  // The real read has to be back before the table is looked at: the row must still be there after
  // the refused sign-in.
  reads.mockRestore()
  expect(await db.read('SELECT 1 FROM routedetails')).toHaveLength(1)
})

test('a stop that a driver has added waits for him, and never joins the next one’s route', async () => {
  const { time, carrier, signIn, signOut } = tablet()
  const renee = await signIn('Renee')
  carrier.suffer({ kind: 'down' })
  const [place] = renee.referenceLists.activejobs
  // Made while the carrier is down, so the new stop exists on the phone alone. Its time, 16:45, is
  // what `hasStop` looks for.
  await renee.changeStops(todayMidnight(), { added: [{ place, stopTime: '16:45' }] })
  await signOut()
  const hasStop = (name: string) =>
    carrier.holdings.routes[carrier.driver(name).id].some(({ due }) => due === '16:45')

  await signIn('Dale')
  await time.passes(2 * MINUTE)
  expect([hasStop('Renee'), hasStop('Dale')]).toEqual([false, false])
  await signOut()
  await signIn('Renee')
  await time.passes(2 * MINUTE)
  expect([hasStop('Renee'), hasStop('Dale')]).toEqual([true, false])
})

test.each([
  { signature: 'the last driver’s', signed: 'cache/tempfiles/lastsig.png' },
  { signature: 'the official’s, who allowed him more', signed: 'cache/tempfiles/safteyofficial.png' },
] as const)('the next driver doesn’t find $signature signature', async ({ signed }) => {
  const { signIn, signOut } = tablet()
  const { phone } = await signIn('Renee')
  await phone.files.write(signed, 'ink')
  await signOut()
  const next = await signIn('Dale')
  // Asks for the reason too, since a file that merely failed to be read would also give `ok:
  // false`.
  expect(await next.phone.files.stat(signed)).toMatchObject({ ok: false, why: 'missing' })
})

test('a phone that can’t store who signs in signs nobody in, and the last driver’s work stays his', async () => {
  const { time, carrier, start, signIn, signOut } = tablet()
  const { db } = await signIn('Renee')
  await signOut()
  // As earlier versions wrote it.
  await db.write('INSERT INTO jobratelog (rateid, starttimer, stoptimer) VALUES (3, 1, 2)')

  const { life, topPage, choosesZone, ...app } = await start()
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  // Writes fail from here on, after the login was begun but before the zone is chosen, so that
  // storing the new driver is what breaks.
  life.refusesWrites(Infinity)
  choosesZone(CENTRAL)
  await time.passes(5 * SECOND)
  life.refusesWrites(0)
  await time.passes(5 * MINUTE)
  // Writes have worked again for five minutes, yet the row stays put: the login page is still
  // open, and the carrier has received no billed time.
  expect([topPage(), carrier.holdings.received.billedTimes]).toEqual(['login', undefined])

  await signIn('Dale')
  await signIn('Renee')
  await time.passes(MINUTE)
  const billed = carrier.holdings.received.billedTimes.map(({ PEOPLEID }) => PEOPLEID)
  // The new driver has been signed in between, but the row goes up once, under the first one's id.
  expect(billed).toEqual([carrier.driver('Renee').id])
})
