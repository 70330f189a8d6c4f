/*
 * The officer's file. `generateEldFileEightDays` answers what became of a request: only `failed` still has to
 * be told to the driver, and an aborted request stores nothing any more. `load` reads all that a file is made
 * of, `convert` makes it of that alone. `sim/officer/` reads it as an officer's computer does and shares no
 * code with the writer: a change to the file changes both.
 */

import { deferredTimer } from '../config/deferredTimer.ts'
import { stringToBytes, toBase64 } from '../core/bytes/bytes.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { showMessage } from '../core/screen/prompts/messages.ts'
import { SECOND } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { wait } from '../core/time/timers.ts'
import { text } from '../i18n/text.ts'
import { phone } from '../platform/phone.ts'
import { turns } from '../platform/turns.ts'
import { roadside } from '../records/log/roadside.ts'
import { convert, type EldFile } from './convert.ts'
import { FILE, queueForOfficer, RANGE } from './deliver/queue.ts'
import { saveOnDrive } from './deliver/usb.ts'
import { type DayRange, load } from './load/load.ts'
import { officersDays } from './officersDays.ts'

/** One request after the other: each file bears the comment of its own. */
const inTurn = turns()

type Request = {
  saveToUSBDrive?: boolean
  /** For the officer. */
  inspectorMessage?: string
  /** The server makes the file of these days; without them the phone makes that of the officer's days. */
  range?: DayRange
  /** Aborted, it stores nothing any more. */
  cancelled?: AbortSignal
}

/** `told`: it went wrong, and the driver has read why. Of `failed` the sending screen tells him. */
export type Delivery = 'queued' | 'on the drive' | 'told' | 'failed' | 'cancelled'

/** Makes the ELD output file that an officer asks for, and sets it on its way. */
export function generateEldFileEightDays({
  saveToUSBDrive = false,
  inspectorMessage = '',
  range,
  cancelled,
}: Request): Promise<Delivery> {
  return inTurn(async () => {
    if (cancelled?.aborted) return 'cancelled'
    deviceLog('ELDFILEGEN: Starting ELD generator...')
    const comment = inspectorMessage.replace(/[\r\n]/g, ' ').slice(0, 60)
    roadside.inspectorMessage = comment
    deviceLog(`ELDFILEGEN: generateEldFile, startDate: ${range?.firstDay}, endDate: ${range?.lastDay}`)
    if (range) return queueUnlessCancelled({ type: RANGE, body: comment, ...range }, cancelled)

    const days = officersDays()
    const file = await makeFile(days)
    deviceLog('ELDFILEGEN: generateEldFile for 8 complete')
    if (typeof file === 'string') return file
    if (cancelled?.aborted) return 'cancelled'
    if (saveToUSBDrive) return saveOnDrive(file)
    return queueUnlessCancelled(
      { type: FILE, body: toBase64(stringToBytes(file.hosBlob)), ...days },
      cancelled,
    )
  })
}

/** The driver has a moment to think better of it. */
async function queueUnlessCancelled(
  row: Parameters<typeof queueForOfficer>[0],
  cancelled: AbortSignal | undefined,
): Promise<Delivery> {
  await wait(2 * SECOND)
  return cancelled?.aborted ? 'cancelled' : queueForOfficer(row)
}

async function makeFile(range: DayRange): Promise<EldFile | 'failed' | 'told'> {
  try {
    const data = await load(range)
    if (!data) return 'failed'
    const file = convert(data, Date.now())
    void keepOnPhone(file)
    return file
  } catch (fault) {
    deviceLog(`ELDFILEGEN: ${fault}`, 'always')
    void showMessage(
      text('There was a problem generating the file: {0}', String(fault)),
      'ELD File Gen',
      'Ok',
    )
    return 'told'
  }
}

async function keepOnPhone({ outFile, hosBlob }: EldFile): Promise<void> {
  const written = await phone.files.write(`storage/${outFile}`, hosBlob)
  if (!written.ok) deviceLog(`ELDFILEGEN: ${outFile} not written, ${written.why}`)
}

type DayFile = EldFile & { logDate: number }

/** Undefined for a day that the phone no longer holds; false when it takes too long, or can't be read. */
export function generateEldFileOneDay(startDate: number): Promise<DayFile | undefined | false> {
  deviceLog('ELDFILEGEN: Starting ELD generator...')
  const guard = deferredTimer<DayFile | undefined | false>(15 * SECOND)
  deviceLog(`ELDFILEGEN: generateEldFile for one day, startDate: ${startDate}, endDate: ${startDate}`)
  if (startDate < dayDelta(Date.now(), -14)) guard.resolve(undefined)
  else
    void inTurn(() => makeFile({ firstDay: startDate, lastDay: startDate })).then((file) => {
      if (file === 'failed') return guard.resolve(false)
      const made = file === 'told' ? { hosBlob: '', outFile: '', foundAg: 0 as const } : file
      guard.resolve({ logDate: startDate, ...made })
      deviceLog('ELDFILEGEN: generateEldFileOneDay for one day, Complete')
    })
  return guard.promise
}
