import { DATABASE } from '../config/database/databaseName.ts'
import { createTables } from '../config/database/schema.ts'
import { damageFound, db, openKVDDatabase } from '../config/db.ts'
import { configNumber } from '../config/settings.ts'
import { loadSettings } from '../config/store/loadSettings.ts'
import { allQueues } from '../core/queues.ts'
import { modalHideTry, modalShowTry } from '../core/screen/prompts/busy.ts'
import { modalShowMessage, raisePrompt } from '../core/screen/prompts/prompt.ts'
import { makeRoom } from '../inspection/dashcam/segments.ts'
import { loadTabletPair } from '../link_wifi_ble/pairing/pairingFile.ts'
import { phone } from '../platform/phone.ts'
import { isDamage, type OpenFailure } from '../platform/storage/database.ts'
import type { Tried } from '../platform/tried.ts'
import { appState } from '../records/app/appState.ts'
import { openGate } from '../records/app/gates.ts'

const TITLE = 'Your log did not open'
const STILL_THERE = {
  title: TITLE,
  msg: 'What you have recorded is still on the phone. If the app is open in a second window, close it there.',
  buttons: ['Try again'],
}
const MAY_BE_FULL = {
  title: TITLE,
  msg: 'What you have recorded is still on the phone. The phone may be full: delete pictures or apps that you do not need.',
  buttons: ['Try again'],
}
const ANEW =
  'You can set its file aside and begin a new log. Nothing is deleted. When you sign in, your log comes back from your carrier. What has not reached your carrier is under App Maintenance, Restore Logs.'
const MAY_BEGIN_ANEW = { title: TITLE, msg: ANEW, buttons: ['Try again', 'Begin a new log'] }

/** False if the database can't be used. The driver has been told twice, and the app starts anew when he taps. */
export async function openLog(): Promise<boolean> {
  for (const offer of [STILL_THERE, MAY_BEGIN_ANEW]) {
    let opened = await open()
    if (mayBeFull(opened) && (await makeRoom())) opened = await open()
    if (opened.ok) {
      openGate('databaseReady')
      const stop = damageFound.on(() => {
        stop()
        void offerNewLog()
      })
      return true
    }
    // The picture of the last run's home page goes.
    modalHideTry()
    const others = mayBeFull(opened) ? MAY_BE_FULL : STILL_THERE
    const { button } = await modalShowMessage(isDamage(opened.detail) ? offer : others)
    if (button === 2) await phone.databases.setAside(DATABASE)
    modalShowTry('Starting up . . .')
  }
  phone.lifeCycle.reload()
  return false
}

const mayBeFull = (opened: Tried<void, OpenFailure>) =>
  !opened.ok && opened.why !== 'in use' && !isDamage(opened.detail)

/** The log has opened, but a part of it can't be read. What the driver records from now on may not be kept. */
async function offerNewLog(): Promise<void> {
  const buttons = ['Begin a new log', 'Cancel']
  const { button } = await raisePrompt({ title: 'Your log is damaged', msg: ANEW, buttons }).answer
  if (button !== 1) return
  await phone.databases.setAside(DATABASE)
  phone.lifeCycle.reload()
}

async function open(): Promise<Tried<void, OpenFailure>> {
  const pairing = loadTabletPair()
  const opened = await openKVDDatabase()
  if (!opened.ok) return opened
  const created = await createTables()
  if (!created.ok) return created
  appState.appReinstalled = created.value.appReinstalled
  // This is done before the settings are read, as the database answers one request after the other.
  void leaveEndedJob()
  await pairing
  const loaded = await loadSettings()
  void nameOldRows()
  return loaded
}

/** In earlier versions a row named no driver until the next one signed in. Such rows belong to the last driver. */
const nameOldRows = () =>
  db.transact(
    allQueues()
      .filter(({ isPresentDrivers }) => !isPresentDrivers)
      .map(({ table }) => ({
        sql: `UPDATE ${table} SET peopleid = ? WHERE peopleid IS NULL`,
        values: [configNumber('PERSON_ID')],
      })),
  )

/** The app goes on only with a job whose clock still runs. */
const leaveEndedJob = () =>
  db.write(`UPDATE settings SET value = 0 WHERE cfgid IN ('CLOCK_IN', 'SCHEDULE_ID', 'JOB_ID')
    AND NOT EXISTS (SELECT 1 FROM clocklog WHERE clockout IS NULL OR clockout = '')`)
