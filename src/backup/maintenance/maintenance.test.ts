/*
 * Runs the maintenance actions against a simulated day with its own phone, carrier and clock. An
 * action that waits for a prompt or a timer is started with `void`, because awaiting it would
 * block the test. The test then lets time settle, presses a button or lets minutes pass, and reads
 * the outcome from the database, the settings or the messages shown.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configText, setConfigID } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { GET_DAY_GPS_FROM_SERVER, GET_PERIODIC_DRIVING } from '../../core/commands.ts'
import { busy } from '../../core/screen/prompts/busy.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { backUpLog } from '../log/saveLog.ts'
import { deleteEmailFromChooser, openMaintenance } from './maintenancePage.ts'
import { refreshFromServer } from './refreshFromServer.ts'
import { clearSnapShot, restoreGPSFromCloud } from './repairTrack.ts'
import { restoreEntries } from './restoreList.ts'

const notes = async () =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE eventtype = 99')).map(({ msg }) => msg)

test("only the driver's own backups can be restored without a review", () => {
  const names = [
    'elogs-12-20240302.txt',
    'officeelogs-12-20240301-7-1.txt',
    'elogs-123-20240301.txt',
    'elogs-12-20240301.txt',
    'elogs-12-20240301-081530.txt',
  ]
  // Driver 123 and the office's version are left out, although `officeelogs-12-` contains
  // `elogs-12-`. The newest day comes first, and within a day the plain name stands before the one
  // with a time, of which `081530` is shown as 08:15.
  expect(restoreEntries(names, 12)).toEqual([
    { fileName: 'elogs-12-20240302.txt', fileDate: '2024-03-02' },
    { fileName: 'elogs-12-20240301.txt', fileDate: '2024-03-01' },
    { fileName: 'elogs-12-20240301-081530.txt', fileDate: '2024-03-01 08:15' },
  ])
})

test('a lost log comes back from the day that the driver taps, once he is sure', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(3)
  await time.passes(30 * MINUTE)
  await backUpLog()
  // The backup has to be written before this, as an empty log replaces no backup.
  await db.write('DELETE FROM elog')

  const { page, restoreElogsFromFile, selectRestoreFile } = openMaintenance()
  await restoreElogsFromFile()
  const [entry] = page.fileList
  void selectRestoreFile(entry)
  await time.settled()
  // Button 2 is Cancel: the log must still be empty afterwards.
  modalButton(2)
  await time.settled()
  expect(await db.read('SELECT 1 FROM elog')).toEqual([])

  // The same entry can be tapped again only because the cancelled run has cleared `isRestoring`.
  void selectRestoreFile(entry)
  await time.settled()
  modalButton(1)
  await time.passes(MINUTE)
  expect(await driver.log()).toMatch(/^off 0-7, on 7-/)
  // The note is handed over together with the change of the log, so it tells that the restore went
  // through.
  expect(await notes()).toContain(`Overwrite Logs with backup log from ${entry.fileDate}`)

  // The driver picks no file.
  void selectRestoreFile()
  await time.settled()
  modalButton(1)
  await time.passes(MINUTE)
  // Still the one note from before: without a file the restore ends before anything is stored.
  expect((await notes()).filter((note) => note.startsWith('Overwrite'))).toHaveLength(1)
})

/** A carrier that gives these answers, one after the other, to the questions for a truck's records. */
async function refresh(answers: ('yes' | 'no' | 'none')[]) {
  const day = await simulatedDay()
  // One manifest day for each answer, counted back from yesterday: three answers give yesterday
  // and the two days before it, all with truck 41.
  Object.assign(routeData, {
    manifest: Object.fromEntries(
      answers.map((_, back) => [dayDelta(todayMidnight(), -back - 1), { RouteTracktorID: 41 }]),
    ) as typeof routeData.manifest,
  })
  const longAgo = dayDelta(todayMidnight(), -100)
  const log = day.server.holdings.logs[getPeopleID()]
  // Only the carrier has this row of 100 days ago. If it turns up on the phone, the refresh has
  // fetched the log that far back.
  log.push({ ...log[0], STARTTIME: longAgo, ENDTIME: dayDelta(longAgo, 1) })
  const carrier = day.phone.http.server!
  const asked: number[] = []
  day.phone.http.server = async (url, body) => {
    const { FUNC, GETALLRECORDS, DRIVINGDATE } = body as Record<string, number>
    // Only the questions for all records of a truck get the scripted answers. Everything else goes
    // to the simulated carrier as usual.
    if (FUNC !== GET_PERIODIC_DRIVING || !GETALLRECORDS) return carrier(url, body)
    // Read before the question is counted, so the first question takes answer 0.
    const answer = answers[asked.length]
    asked.push(DRIVINGDATE)
    if (answer === 'none') return undefined
    return JSON.stringify({ RESULT: answer === 'yes' ? 'SUCCESS' : 'FAIL', KEYSTATUS: 'PASS', PERIODIC: '' })
  }
  day.driver.answers('Refresh')
  void refreshFromServer()
  // Long enough on the simulated clock for the repeated questions to run out before the outcome is
  // read.
  await day.time.passes(12 * MINUTE)
  const oldDay = await db.read('SELECT 1 FROM elog WHERE logdate = ?', [longAgo])
  return { asked: asked.length, oldDay, told: prompt.shown?.modalMsg, isBusy: busy.isShown }
}

test.each([
  { answers: ['none', 'none', 'none', 'none', 'none', 'yes'] as const, asked: 6, told: undefined },
  { answers: ['yes', 'no', 'yes'] as const, asked: 2, told: '(err=2)' },
  { answers: Array.from({ length: 7 }, () => 'none' as const), asked: 6, told: '(err=3)' },
])(
  'what comes of half a year’s records when the carrier answers $answers',
  async ({ answers, asked, told }) => {
    const outcome = await refresh([...answers])
    // Five unanswered questions and then a yes end without a message. A sixth silence ends the run
    // with `(err=3)`, and the seventh answer is never used. A refusal ends it at once: `yes, no,
    // yes` stops after two questions.
    expect(outcome).toMatchObject({ asked, isBusy: false })
    // The old log day arrives in every case, even when the truck's records fail.
    expect(outcome.oldDay).toHaveLength(1)
    if (told) expect(outcome.told).toContain(told)
    else expect(outcome.told).toBeUndefined()
  },
)

test('a cleared cache forgets the track of all drivers, but not offline, and today comes from the carrier', async () => {
  const { phone: device, time } = await simulatedDay()
  const carrier = device.http.server!
  const GPSRECS = `6,41,90,2,37.1,-94.5,77,20,A,${todayMidnight() + MINUTE},5\r`
  device.http.server = async (url, body) =>
    (body as { FUNC: number }).FUNC === GET_DAY_GPS_FROM_SERVER
      ? JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', GPSRECS })
      : carrier(url, body)
  await db.write("INSERT INTO gpslog (timestamp, lat, lon, peopleid) VALUES ('1', 37, -94, 9)")
  device.network.switchTo('none')
  void clearSnapShot()
  await time.settled()
  device.dialogs.answer('Close')
  // Offline the stored track must survive, since the carrier couldn't give today's points again.
  expect(await db.read('SELECT 1 FROM gpslog WHERE peopleid = 9')).toHaveLength(1)

  device.network.switchTo('4g')
  void clearSnapShot()
  await time.settled()
  modalButton(1)
  await time.passes(5000)
  expect(await db.read('SELECT 1 FROM gpslog WHERE peopleid = 9')).toEqual([])
  // The latitude 37.1 occurs only in the carrier's answer; the row stored before had 37.
  expect(gpsList.points[0]).toMatchObject({ lat: 37.1, src: 'F' })
  // Either result of removing the file passes.
  expect(device.dialogs.toasts.at(-1)?.message).toMatch(/^Cache File (file removed|removal failed)/)
})

test('a track that needs the carrier says so without a network', async () => {
  const { phone: device, time } = await simulatedDay()
  device.network.switchTo('none')
  void restoreGPSFromCloud()
  await time.settled()
  expect(device.dialogs.open.at(-1)?.message).toContain('connect to the internet')
})

test('an address leaves the quick list wherever it stands in it', async () => {
  const { driver, time } = await simulatedDay()
  setConfigID('SEND_EMAIL_LIST', ';a@fleet.example;b@fleet.example;;a@fleet.example;aa@fleet.example')
  // Both answers are laid ready before the action starts: first the address to remove, then the
  // confirmation.
  driver.answers('a@fleet.example')
  driver.answers('Yes')
  void deleteEmailFromChooser()
  await time.settled()
  expect(configText('SEND_EMAIL_LIST')).toBe('b@fleet.example;aa@fleet.example')
})
