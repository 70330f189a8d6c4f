// The job list in the form in which it is sent: every value of a stop is a text, or null.
import { build } from '../../../src/core/build.ts'
import type { Row } from '../holdings.ts'
import { COMMODITIES, SOURCE } from '../places.ts'
import type { RouteItem } from './routeDays.ts'

const STOP_TIMES = ['ItemStart', 'ItemArrive', 'ItemDepart', 'ItemEnd', 'ArriveLAT', 'ArriveLONG'] as const

/** The times of a stop, for the answer to a phone's report. */
export const timesOf = (item: RouteItem): Row => ({
  RouteDetailID: String(item.RouteDetailID),
  ...Object.fromEntries(STOP_TIMES.map((name) => [name, item[name] || null])),
})

/** A text that differs when the route does. Stop times don't count: the phone has reported them itself. */
export const planOf = (items: RouteItem[]) =>
  JSON.stringify(items, (name, value) => (STOP_TIMES.some((time) => time === name) ? undefined : value))

/** `files` is where the stops' documents lie. */
export function jobsOf(items: RouteItem[], files: string): Row {
  const rows = items.map((item) => stopOf(item, files))
  return build.agriculture ? packed(rows, items) : { JOBS: rows }
}

function stopOf(item: RouteItem, files: string): Row {
  const { documents, date, due, CompanyID: _, ...known } = item
  const [year, month, day] = date.split('-')
  const [CTIDX, CT, liftsBreak] = COMMODITIES.find(([id]) => id === item.CTIDX) ?? []
  const values = {
    ...known,
    JobID: item.JobID || null,
    JobDescription: null,
    ScheduleDate: `${month}/${day}/${year} ${due}`,
    ScheduleTime: `${due}:00`,
    ScheduleDone: 0,
    CT,
    CTIDX,
    BRK: item.JobLocationBased === SOURCE && liftsBreak ? 1 : 0,
  }
  const links = ['Document', 'Document2', 'Document3', 'Document4', 'Document5'].map((name, index) => [
    name,
    documents[index] && files + documents[index],
  ])
  return { ...textsOf({ ...values, ...Object.fromEntries(links) }), Polygon: item.Polygon }
}

const textsOf = (row: Row): Row =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, (value ?? '') === '' ? null : String(value)]),
  )

/** The agriculture edition gets all values of a stop as one text, and each place's fence once. */
function packed(rows: Row[], items: RouteItem[]): Row {
  const names = [...new Set(rows.flatMap((row) => Object.keys(row)))].filter((name) => name !== 'Polygon')
  const textIn = (value: unknown) => String(value ?? '').replaceAll('|', '/')
  const fenced = items.filter(({ Polygon }) => Polygon.length > 0)
  return {
    JOBFLDS: names.join('|'),
    JOBS: rows.map((row) => ({ FLDSDATA: names.map((name) => textIn(row[name])).join('|') })),
    POLY: Object.fromEntries(fenced.map(({ JobID, Polygon }) => [JobID, { Polygon }])),
  }
}
