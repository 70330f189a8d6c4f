import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { replaceLocalIDs } from '../../jobs/made/replaceLocalIDs.ts'
import { type Moment, momentNow } from '../../location/moment.ts'
import { insertInto, type SqlValue, type Statement } from '../../platform/storage/database.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import type { AssetlogRow } from '../../records/rows/inspection/assetlog.ts'
import { carriersIDIn, carriersIDs, replaceIDsInTables } from '../../server/lists/localIDs.ts'

type VehicleRecord = Partial<Record<Exclude<keyof AssetlogRow, 'rowid'>, SqlValue>>

type InLog = {
  time: number
  plan: (rows: ElogRow[]) => DayPlan
  /** The change is no part of what the driver certifies. */
  evenCertified?: boolean
  /** Called once the day is open, before anything is stored. */
  beforehand?: () => Promise<void>
}

export const NOT_STORED =
  'The phone could not store your record. Nothing is lost: please free some space and save it again.'

type Together = { made?: Pick<Moment, 'lat' | 'lon'>; draftGone?: Statement[]; inLog?: InLog }

/**
 * Stores a record about a vehicle, which waits to be sent to the carrier. What the log tells of it is stored with it,
 * or neither is. `declined`: that day is certified, and the driver wants to keep it so.
 */
export async function storeVehicleRecord(
  record: VehicleRecord & { assetid: number },
  { made = momentNow(), draftGone = [], inLog }: Together = {},
): Promise<'stored' | 'declined' | 'failed'> {
  const about = { peopleid: getPeopleID(), lat: made.lat, lon: made.lon }
  // The carrier may give the vehicle its id while this is being stored.
  const statements = [insertInto('assetlog', { ...about, ...record }), ...replaceIDsInTables(), ...draftGone]
  const outcome = inLog ? await storeWithLog(inLog, statements) : await storeAlone(statements)
  if (outcome === 'locked') return 'declined'
  if (outcome !== 'changed') return 'failed'
  void replaceLocalIDs()
  return 'stored'
}

const storeAlone = async (statements: Statement[]): Promise<DayChange> =>
  (await db.transact(statements)).ok ? 'changed' : 'failed'

async function storeWithLog(
  { time, plan, evenCertified, beforehand }: InLog,
  alongside: Statement[],
): Promise<DayChange> {
  const day = setToMidnightTz(time)
  if (!evenCertified && (await checkElogLock(day))) {
    const answer = await unLockELog(day)
    if (answer !== 'unlocked') return answer === 'failed' ? 'failed' : 'locked'
  }
  await beforehand?.()
  const outcome = await changeDay(day, plan, { once: true, alongside, evenCertified })
  // The log doesn't change, so the record is stored alone.
  return outcome === 'unchanged' ? storeAlone(alongside) : outcome
}

/** The vehicle's id as it is now. A vehicle made on the phone gets the carrier's id later, maybe while the page is open. */
export const currentID = async (assetID: number) => carriersIDIn(await carriersIDs())(assetID)
