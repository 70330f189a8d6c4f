import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { type LocationRecord, nameLocation, PENDING_LOCATION } from '../../places/locationText.ts'
import { appState } from '../../records/app/appState.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { changeDay, NO_CHANGE } from '../changeDay.ts'
import { withText, withTown } from '../nameTown.ts'
import { type DayPlan, isSameRow } from '../rows/dayRows.ts'
import { CERTIFIED_DAYS } from '../rows/elogTable.ts'
import { IS_WAITING } from '../rows/heard.ts'

/** While more rows than this wait for the server, no places are looked up: the upload comes first. */
const MOST_WAITING = 150
const AT_ONCE = 50

/** `authority` has a "--" once it holds the location text: "Tulsa, OK -- 5 Miles S". */
const PENDING = `SELECT rowid, * FROM elog
  WHERE peopleid = ?1 AND CAST(lat AS REAL) <> 0 AND CAST(lon AS REAL) <> 0
    AND (authority IS NULL OR authority NOT LIKE '%--%' OR authority LIKE ?2 OR city LIKE ?2)
    AND logdate NOT IN (${CERTIFIED_DAYS})
    AND (SELECT COUNT(*) FROM elog WHERE peopleid = ?1 AND ${IS_WAITING}) <= ${MOST_WAITING}
  ORDER BY starttime DESC LIMIT ${AT_ONCE}`

let isRunning = false

/** Looks up the places of rows that have no location text yet, as those written without a network. */
export async function updatePendingLocations(): Promise<void> {
  if (isRunning || appState.logoutInProcess || getPeopleID() <= 0) return
  isRunning = true
  try {
    await namePlaces(getPeopleID())
  } finally {
    isRunning = false
  }
}

async function namePlaces(driver: number): Promise<void> {
  const rows = await db.read<ElogRow>(PENDING, [driver, `%${PENDING_LOCATION}%`])
  if (rows.length === 0) return
  const found = await Promise.all(
    rows.map(async (row) => ({
      row,
      place: await nameLocation(Number(row.lat), Number(row.lon)),
    })),
  )
  const days = rows.map(({ logdate }) => logdate)
  const options = { lastDay: Math.max(...days), once: true }
  await changeDay(Math.min(...days), (now) => planPlaces(now, found), options)
}

type Found = { row: ElogRow; place: LocationRecord }

export function planPlaces(rows: ElogRow[], found: Found[]): DayPlan {
  const updates = rows.flatMap((row) => {
    // While the server was asked, the row may have been deleted, and a new one may have got its `rowid`.
    const known = found.find((asked) => asked.row.rowid === row.rowid && isSamePlace(asked.row, row))
    const named = known ? withPlace(row, known.place) : row
    return isSameRow(row, named) ? [] : [named]
  })
  return { ...NO_CHANGE, updates }
}

const isSamePlace = (row: ElogRow, other: ElogRow) => row.lat === other.lat && row.lon === other.lon

const withPlace = (row: ElogRow, place: LocationRecord) =>
  row.city?.includes(PENDING_LOCATION) ? withTown(row, place) : withText(row, place)
