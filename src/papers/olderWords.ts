// Changes of the driver's that an older version of the app has left waiting. It stored whole rows, and beside them copies of what phone and
// carrier had last agreed on. Where a row differs from its copy, the driver has changed something.
import { db } from '../config/db.ts'
import { isAlike } from '../core/changes.ts'
import { fromJson } from '../core/values.ts'
import type { Statement } from '../platform/storage/database.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { type Fact, type In, type Papers, papersIn } from '../records/route/papers.ts'
import { objectOf, wholeOf } from '../server/fields.ts'

const OLD_COPIES = "agreed WHERE peopleid = ? AND what IN ('vehicle', 'day', 'left', 'word')"

type Waiting = { day: number; papers: Partial<Papers> }

/** These changes in today's form, day by day. Undefined if there are no such copies, as after the first start of this version. */
export async function olderWords(driver: number) {
  const copies = await db.read<{ day: number; copy: string }>(`SELECT day, copy FROM ${OLD_COPIES}`, [driver])
  if (copies.length === 0) return undefined
  const routes = await db.read<{ routedata: string; fld1: number | null; fld2: string | null }>(
    'SELECT routedata, fld1, fld2 FROM routedetails ORDER BY rowid',
  )
  const manifests = await db.read<In<'row'> & { routeid: number }>(
    'SELECT * FROM manifestupdate WHERE peopleid = ? ORDER BY rowid',
    [driver],
  )
  const waiting: Waiting[] = [
    ...routes.map(({ routedata }) => {
      const route = objectOf(fromJson(routedata))
      return { day: wholeOf(route.RouteDate), papers: papersIn('route', route) }
    }),
    ...routes.flatMap(({ fld1: pastDay, fld2: added }) =>
      pastDay ? [{ day: pastDay, papers: papersIn('route', objectOf(fromJson(added ?? ''))) }] : [],
    ),
    ...manifests.map((row) => {
      const held = eldSummaryObj.days.find(({ LogID }) => LogID === row.routeid)
      return { day: held?.RouteDay ?? row.routeid, papers: papersIn('row', row) }
    }),
  ]
  return waiting.map(({ day, papers }) => {
    // The copy of the present vehicle is stored under day 0.
    const copy = copies.find((copy) => copy.day === day) ?? copies.find((copy) => copy.day === 0)
    const known = objectOf(fromJson(copy?.copy ?? ''))
    const agreed = { ...papersIn('summary', known), ...papersIn('route', known) }
    const news = (Object.keys(papers) as Fact[]).filter((fact) => !isAlike(papers[fact], agreed[fact]))
    const words = news.map((fact) => [
      fact,
      { said: papers[fact], before: fact in agreed ? [agreed[fact]] : [] },
    ])
    return { day, copy: Object.fromEntries(words) }
  })
}

/** Needed even if nothing waits: later rows would be compared with these old copies. */
export const forgetOldCopies = (driver: number): Statement => ({
  sql: `DELETE FROM ${OLD_COPIES}`,
  values: [driver],
})
