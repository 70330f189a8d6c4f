import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { nameMadeThings } from '../../jobs/made/nameMadeThings.ts'
import { insertInto, type SqlValue, type Statement } from '../../platform/storage/database.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { AssetlogRow } from '../../records/rows/inspection/assetlog.ts'
import { isLocalID, nameInTables, ownIDs } from '../../server/lists/ownIDs.ts'
import { pictureIDOf } from '../signature/signatureUpload.ts'

type VehicleRecord = Partial<Record<Exclude<keyof AssetlogRow, 'rowid'>, SqlValue>>

type InLog = {
  /** Of the log day. */
  time: number
  plan: (rows: ElogRow[]) => DayPlan
}

/**
 * Stores what the carrier gets to know about a vehicle. What the log tells of it is stored with it, or neither is.
 * `declined`: the driver keeps that day's log certified.
 */
export async function storeVehicleRecord(
  record: VehicleRecord & { assetid: number },
  inLog?: InLog,
): Promise<'stored' | 'declined' | 'failed'> {
  const isMadeHere = isLocalID(record.assetid)
  const about = { peopleid: getPeopleID(), lat: lastPosition.lat, lon: lastPosition.lon }
  // The carrier may name the vehicle while this is being stored.
  const statements = [insertInto('assetlog', { ...about, ...record }), ...(isMadeHere ? nameInTables() : [])]
  const outcome = inLog ? await storeWithLog(inLog, statements) : await storeAlone(statements)
  if (outcome === 'locked') return 'declined'
  if (outcome !== 'changed') return 'failed'
  if (isMadeHere) void nameMadeThings()
  await nameSignature(record)
  return 'stored'
}

/** The carrier may have taken the signature while the driver was asked or the log came down. */
async function nameSignature({ dvirsigtime, pictureid }: VehicleRecord): Promise<void> {
  const PictureID = pictureIDOf(Number(dvirsigtime))
  if (!dvirsigtime || !PictureID || pictureid === PictureID) return
  await db.write('UPDATE assetlog SET pictureid = ? WHERE dvirsigtime = ?', [PictureID, dvirsigtime])
}

const storeAlone = async (statements: Statement[]): Promise<DayChange> =>
  (await db.transact(statements)).ok ? 'changed' : 'failed'

async function storeWithLog({ time, plan }: InLog, alongside: Statement[]): Promise<DayChange> {
  const day = setToMidnightTz(time)
  const change = () => changeDay(day, plan, { once: true, alongside })
  let outcome = await change()
  if (outcome === 'locked') {
    const answer = await unLockELog(day)
    if (answer === 'unlocked') outcome = await change()
    if (answer === 'failed') return 'failed'
  }
  // The log has nothing to tell.
  return outcome === 'unchanged' ? storeAlone(alongside) : outcome
}

/** By the carrier's id, if it has given one while the page was open. */
export const currentID = async (assetID: number) => (await ownIDs()).get(assetID) ?? assetID
