/*
 * Makes the file that an officer asks for. `load` reads all that the file needs, and `convert` makes the file from that alone.
 * `sim/officer/` reads it as an officer's computer does, and shares no code with the writer: who changes the file changes both.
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

/** Requests run one after the other, so that each file gets its own comment. */
const inTurn = turns()

type Request = {
  saveToUSBDrive?: boolean
  /** What the driver has written for the officer. */
  inspectorMessage?: string
  /** With a range, the server makes the file of these days. Without one, the phone makes the file of the days that an officer may see. */
  range?: DayRange
  /** If it is aborted, nothing is stored any more. */
  cancelled?: AbortSignal
}

/** `told`: it failed, and the driver has been told why. `failed`: it failed, and the page that asked for the file must tell him. */
export type Delivery = 'queued' | 'on the drive' | 'told' | 'failed' | 'cancelled'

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

/** Waits for two seconds, in which the driver may still cancel. */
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

/** Undefined for a day that the phone has no longer. False if it takes too long, or the data can't be read. */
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
