// The doser is used by typing into its menus. Each text goes out only after the doser has asked for it.
import { configText } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { saveToActionLog, sendActionLog } from './actionLog.ts'
import { clearIncomingQ, type Line, logBuffer, pause, waitFor, writeBytes, writePassword } from './line.ts'
import { doser, fuelRecord, quor } from './quor.ts'
import { saveFuelingRecord, saveQuorData } from './quorFiles.ts'
import { isDoseComplete, readProgress, readReadings, readStatus } from './replies.ts'

export const STATUS = 0
export const DOSE = 1
/** A dose that leaves an interrupted one as it is. */
export const NEW_DOSE = 2
/** A lone "/", which leads out of whatever the doser does. */
export const LEAVE = 3
/** Restarts the doser's controller; a dose follows. */
export const REBOOT = 4
export const SETUP = 6
export const TANK_SIZE = 7
export type Mode = 0 | 1 | 2 | 3 | 4 | 6 | 7

/** Doesn't wait for another conversation to end, and is tried only once: sent again, new additive would count twice. */
export const isSetUp = (mode: Mode) => mode === REBOOT || mode === SETUP

/** `unanswered`: the doser hasn't asked for the next text. `not dosed`: it has begun a dose, and not told its end. */
export type Outcome = 'over' | 'unanswered' | 'not dosed'

export async function converse(line: Line, mode: Mode, fuelOz: number): Promise<Outcome> {
  if (mode === REBOOT) return reboot(line)
  if (mode === SETUP) doser.addSuccess = false
  await wait(2 * SECOND)
  await writeBytes(line, '/')
  if (!(await waitFor(line, ['Enter Password'], SECOND / 2, isSetUp(mode) ? 10 : 5))) return 'unanswered'
  const isAdmin = mode === TANK_SIZE
  await writePassword(line, configText(isAdmin ? 'DOSER_ADMIN_PASSWORD' : 'DOSER_PASSWORD'))
  const menu = await waitFor(line, [isAdmin ? 'admin:' : 'Dose=', 'Incorrect'], SECOND / 5, 10)
  doser.isLockedOut = menu === 'Incorrect'
  if (!menu) return 'unanswered'
  if (menu === 'Incorrect') return 'over'
  if (mode === STATUS) return askStatus(line)
  if (mode === SETUP) {
    const setUp = `${quor.fuelUnits},${quor.ratio},${Math.trunc(fuelOz)}\r`
    return change(line, 'Enter', setUp, 'Dose=')
  }
  if (mode === TANK_SIZE) return change(line, 'Enter Tank', `${quor.tankCapacity}\r`, 'admin:')
  return dose(line, mode)
}

/** The commands that restart the controller; how often, and how many times, its "OK" is looked for. */
const RESTART: [command: string, period: number, looks: number][] = [
  ['ATMRC\r', 2 * SECOND, 1],
  ['ATSPIO,8,1,1\r', SECOND / 2, 10],
  ['ATSPIO,8,1,0\r', SECOND / 5, 10],
]

async function reboot(line: Line): Promise<Outcome> {
  for (const [command, period, looks] of RESTART) {
    await writeBytes(line, command)
    if (!(await waitFor(line, ['OK'], period, looks))) return 'unanswered'
  }
  await wait(SECOND / 2)
  return 'over'
}

async function askStatus(line: Line): Promise<Outcome> {
  await writeBytes(line, '3')
  for (let look = 0; look < 5; look++) {
    await pause(line, SECOND / 2)
    logBuffer()
    const status = readStatus(doser.incomingQ)
    if (!status) continue
    Object.assign(quor, status, { lastStatus: Date.now() })
    doser.state = 'free'
    await wait(3 * SECOND)
    return 'over'
  }
  return 'unanswered'
}

async function change(line: Line, question: string, answer: string, menu: string): Promise<Outcome> {
  quor.percentComplete = ''
  await writeBytes(line, '2')
  if (!(await waitFor(line, [question], SECOND / 2, 5))) return 'unanswered'
  await writeBytes(line, answer)
  const noteSuccess = (said: string) => (doser.addSuccess ||= said.includes('Added'))
  return (await waitFor(line, [menu], SECOND / 2, 20, noteSuccess)) ? 'over' : 'unanswered'
}

const ASKS_DATE = 'Enter month,day,year'

async function dose(line: Line, mode: Mode): Promise<Outcome> {
  quor.percentComplete = ''
  await writeBytes(line, '1')
  const asked = await waitFor(line, ['Complete Dosing?', ASKS_DATE], SECOND / 5, 11, takeReadings)
  if (!asked) return 'unanswered'
  if (asked === 'Complete Dosing?') {
    const isNew = mode === NEW_DOSE
    void saveToActionLog(isNew ? 'Do not complete dosing' : 'Complete the previous dosing')
    await writeBytes(line, isNew ? 'N' : 'Y')
    if (!(await waitFor(line, [ASKS_DATE], SECOND / 5, 10))) return 'unanswered'
  } else if (mode !== NEW_DOSE && quor.doseStatus === 0) {
    // The driver wants to complete an earlier dose, but the doser has none to complete: this would be a second dose.
    return 'over'
  }
  await writeBytes(line, formatDate(Date.now(), 'MM-DD-YYYY HH:mm'))
  if (!(await waitFor(line, ['Enter Fuel'], SECOND / 5, 10))) return 'unanswered'
  return fill(line)
}

function takeReadings(said: string): void {
  Object.assign(quor, readReadings(said))
}

async function fill(line: Line): Promise<Outcome> {
  const amount = quor.fuelAmount
  // The dose is stored as not complete until the doser says that it is done. So it stands even if the app ends meanwhile.
  const noteBegin = () => {
    doser.state = 'dosing'
    quor.doseStatus = 0
    void saveQuorData()
  }
  await writeBytes(line, `${amount},${quor.fuelUnits}`, noteBegin)
  // The dose has 1.2 s for each gallon or litre, and 40 s more. It is looked at every 2 s.
  const looks = Math.trunc((1.2 * amount) / 2) + 20
  for (let look = 0; look < looks; look++) {
    await pause(line, 2 * SECOND)
    if (isDoseComplete(doser.incomingQ)) {
      void noteDose(amount)
      return 'over'
    }
    // The link is lost, or the doser is back in its menu: the dose was left.
    if (!line.isUp || doser.incomingQ.includes('Enter Password')) break
    const percent = readProgress(doser.incomingQ)
    if (!percent) continue
    quor.percentComplete = percent
    void saveToActionLog(`Dosing ${percent} Complete`)
  }
  return 'not dosed'
}

async function noteDose(fuelAmountComplete: number): Promise<void> {
  logBuffer()
  clearIncomingQ()
  doser.state = 'talking'
  const lastDosedFuelRecordTime = fuelRecord.dateTime
  Object.assign(quor, {
    ...{ fuelAmountComplete, lastDosedFuelRecordTime },
    ...{ doseStatus: 1, percentComplete: '100%' },
  })
  Object.assign(fuelRecord, { volume: 0, lastDosedFuelRecordTime: '' })
  await Promise.all([saveQuorData(), saveFuelingRecord(), saveToActionLog('Dosing 100% Complete')])
  void sendActionLog(formatDate(Date.now(), 'MM-DD-YYYY'))
}
