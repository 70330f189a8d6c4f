// Stores the device's records. One that the device sends again isn't stored twice.
import { record } from '../../../core/record.ts'
import { HOUR, SECOND } from '../../../core/text/units.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { APP_EVENT, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import type { Statement } from '../../../platform/storage/database.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { engineTuning } from '../../../records/engine/engineTuning.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { ENGINE_STARTED, ENGINE_STOPPED } from '../../../records/log/elogRow.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { ENGINE_OFF, ENGINE_ON, POWER_ON } from '../../../records/rows/engine/enginetrans.ts'
import {
  engineRow,
  type NewTransition,
  periodicNear,
  type Stored,
  storePeriodic,
  storeTransition,
  truckOfRecord,
} from '../../engineRows.ts'
import { decimal, whole } from '../../fields.ts'
import { savePowerCycle } from '../../upkeep/powerCycle.ts'
import { dropWaitingRows, notePowerOn, processRelativeTimeStamps } from '../../upkeep/relativeTimes.ts'
import {
  type HistoryRecord,
  IOSIX_ROW,
  isRelative,
  NO_TIME,
  periodicOf,
  recordTime,
  transitionOf,
} from './historyRecord.ts'

/** `ahead`: by the phone's clock, the record lies in the future. */
type Outcome = Stored | 'bad' | 'ahead'

/** By the last record. */
const clock = record(() => ({ seconds: Infinity }))

/** `madeAt`: when the device made the record, if the phone knows that. `vin`: the one in the last record of an engine start or stop. */
export async function storeRecord(
  { kind, fields }: HistoryRecord,
  { madeAt, vin = '' }: { madeAt?: number; vin?: string } = {},
): Promise<Outcome> {
  const isPeriodic = kind === 'Periodic'
  const [km, time] = isPeriodic ? [fields[2], fields[11]] : [fields[1], fields[3]]
  const seconds = whole(time)
  const assetid = truckOfRecord(vin, decimal(km))
  if (!assetid) return 'bad'
  if (isPeriodic) {
    // A device's own clock may stand still: all that waits would get the same time.
    if (madeAt && seconds > clock.seconds) tieClocks(seconds, madeAt)
    clock.seconds = seconds
    return storePeriodicRecord(fields, assetid)
  }
  const type = transitionOf(kind)
  return type === undefined ? 'bad' : storeTransitionRecord(type, fields, assetid)
}

function tieClocks(seconds: number, at: number): void {
  if (engineLink.realTimeStamp || !isRelative(seconds)) return
  engineLink.realTimeStamp = at
  engineLink.seqTimeStamp = seconds
  void processRelativeTimeStamps()
}

async function storePeriodicRecord(received: string[], assetid: number): Promise<Outcome> {
  const version = String(firmware.ioSixFwVersion)
  const periodic = periodicOf(received, {
    now: Date.now(),
    reference: engineLink,
    version,
    lastPosition,
    mostAhead: engineTuning.maxHistTimeOffest,
  })
  if (typeof periodic === 'string') return periodic

  const { seconds, at, fields } = periodic
  obdData.engineHours = Number(decimal(fields[3]).toFixed(2)) || obdData.engineHours
  const row = {
    ...engineRow(at, assetid),
    histtime: at === NO_TIME ? seconds : at,
    iosixstr: fields.join(','),
    firmware: version,
    pluginmfg: IOSIX_ROW,
  }
  const near = at === NO_TIME ? [] : [periodicNear(row, 30 * SECOND)]
  return storePeriodic(row, ...near, ...(isRelative(seconds) ? [sameReadings(assetid, fields)] : []))
}

/**
 * Finds the same record by its engine values, seconds and number. Without a time from satellites, it gets another time on each link, and
 * maybe another position.
 */
const sameReadings = (assetid: number, fields: string[]): Statement => ({
  sql: "SELECT 1 FROM periodic WHERE assetid = ? AND instr(iosixstr, ?) = 1 AND instr(iosixstr || ',', ?) LIMIT 1",
  values: [assetid, `${fields.slice(0, 4).join(',')},`, `,${fields[11]},${fields[12]},`],
})

async function storeTransitionRecord(type: number, fields: string[], assetid: number): Promise<Outcome> {
  const seconds = whole(fields[3])
  const at = recordTime(seconds, engineLink)
  if (!(seconds >= 0)) return 'bad'
  if (at - Date.now() >= HOUR) return 'ahead'

  if (type === POWER_ON && !(await dropWaitingRows(assetid))) return 'failed'
  const vin = fields[0] || obdData.lastVIN
  const row = { ...engineRow(at, assetid), vin, type, histtime: seconds }
  const stored = await storeTransition(row, sameTransition(row, isRelative(seconds) ? 1 : -1))
  if (at === NO_TIME) return stored

  if (stored === 'stored') await notePower(type, at)
  // A record that is known gets here, too: the app may have been killed before the log had its row. The log takes the same row only once.
  if (type !== POWER_ON && (stored === 'stored' || !isRelative(seconds)))
    void savePowerCycle(type === ENGINE_OFF ? ENGINE_STOPPED : ENGINE_STARTED, at, assetid)
  return stored
}

/**
 * Finds the same event among the truck's `latest` ones; -1 searches all. Without satellites, the device's seconds begin anew each time it
 * gets power, so two events may have the same. Then only the last stored one is compared: the device may not have got the command to delete
 * it.
 */
const sameTransition = ({ assetid, type, histtime }: NewTransition, latest: number): Statement => ({
  sql: `SELECT 1 FROM (
    SELECT type, histtime FROM enginetrans WHERE assetid = ? AND datastream = '' AND histtime IS NOT NULL
    ORDER BY rowid DESC LIMIT ?
  ) WHERE type = ? AND histtime = ? LIMIT 1`,
  values: [assetid, latest, type, histtime],
})

async function notePower(type: number, at: number): Promise<void> {
  const note = { type: APP_EVENT, logDate: at }
  if (type === POWER_ON) await notePowerOn(at)
  if (type === ENGINE_ON)
    await saveEldEdits(`Engine Powered On at ${formatDate(at, 'YYYY-MM-DD HH:mm')}`, note)
}
