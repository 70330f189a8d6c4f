// The proof of delivery of a stop: one row, from its first entry until the carrier has it.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { signal } from '../../core/signal.ts'
import { momentNow } from '../../location/moment.ts'
import type { SqlValue, Statement } from '../../platform/storage/database.ts'
import { idsOf, type NamedStop, type RouteItem } from '../../records/route/jobList.ts'
import { ON_DELIVERY, type SignatureRow } from '../../records/rows/inspection/signature.ts'
import { carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'

/** The row of this driver at the stop with one of these ids. The last driver's proof of the same stop may still wait for him. */
const IS_THERE = `sigtype = '${ON_DELIVERY}' AND routedetailid IN (SELECT value FROM json_each(?)) AND peopleid = ?`

export type Delivery = Pick<RouteItem, 'CheckNum' | 'AmountPaid' | 'ContactName' | 'StopNotes'>

/** `signed`: for each document of the stop, whether the receiver signed for it. */
export type Receipt = { filePath: string; signed: boolean[] }

/** A proof of delivery waits to be sent. */
export const deliveryStored = signal()

/** What the driver has entered at this stop and the carrier doesn't have yet. */
export async function waitingDelivery(stop: NamedStop): Promise<Partial<Delivery>> {
  const [row] = await db.read<SignatureRow>(
    `SELECT checknum, amountpaid, jobcontact, stopnotes FROM signature WHERE ${IS_THERE}`,
    [JSON.stringify(idsOf(stop)), getPeopleID()],
  )
  if (!row) return {}
  const known = {
    CheckNum: row.checknum,
    AmountPaid: row.amountpaid === null ? null : Number(row.amountpaid),
    ContactName: row.jobcontact,
    StopNotes: row.stopnotes,
  }
  return Object.fromEntries(Object.entries(known).filter(([, value]) => value !== null))
}

/** `made`: when and where he wrote it down. False if the phone couldn't store it. */
export async function storeDelivery(
  stop: NamedStop & Pick<RouteItem, 'PictureID'>,
  delivery: Delivery,
  receipt?: Receipt,
  made = momentNow(),
): Promise<boolean> {
  // A stop that the phone made may have got the carrier's id while its page was open.
  const ids = idsOf(stop).map(carriersIDIn(await carriersIDs()))
  const here = {
    timesigned: made.at,
    signlat: made.lat,
    signlon: made.lon,
    pictureid: stop.PictureID,
  }
  const stored = await db.transact(deliveryStatements(ids, here, delivery, receipt))
  return stored.ok
}

type Columns = Partial<Record<keyof SignatureRow, SqlValue>>

function deliveryStatements(
  ids: number[],
  here: Columns,
  delivery: Delivery,
  receipt?: Receipt,
): Statement[] {
  const entered: Columns = {
    checknum: delivery.CheckNum,
    amountpaid: delivery.AmountPaid,
    jobcontact: delivery.ContactName,
    stopnotes: delivery.StopNotes,
    ...(receipt && { ...here, filepath: receipt.filePath, ...ticksOf(receipt.signed) }),
  }
  // Nothing in the app reads `status`. The carrier's support sees it when it has this table written into the device log.
  const change: Columns = { ...entered, status: 'Y' }
  const first: Columns = {
    ...here,
    ...entered,
    status: receipt ? 'N' : 'Y',
    peopleid: getPeopleID(),
    sigtype: ON_DELIVERY,
    routedetailid: ids.at(-1),
  }
  const places = Object.keys(first).fill('?').join(', ')
  return [
    {
      sql: `UPDATE signature SET ${Object.keys(change).map((column) => `${column} = ?`)} WHERE ${IS_THERE}`,
      values: [...Object.values(change), JSON.stringify(ids), getPeopleID()],
    },
    {
      sql: `INSERT INTO signature (${Object.keys(first)}) SELECT ${places}
        WHERE NOT EXISTS (SELECT 1 FROM signature WHERE ${IS_THERE})`,
      values: [...Object.values(first), JSON.stringify(ids), getPeopleID()],
    },
  ]
}

const ticksOf = (signed: boolean[]): Columns =>
  Object.fromEntries([1, 2, 3, 4, 5].map((place) => [`signed${place}`, signed[place - 1] ? 'Y' : 'N']))
