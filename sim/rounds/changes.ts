// What the office makes of a day while the driver is under way.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { nextID } from '../carrier/holdings.ts'
import type { RouteItem } from '../carrier/route/routeDays.ts'
import { type Errand, placesOf } from './office.ts'
import { dateText, tell, type Week } from './week.ts'

type Change = (week: Week, ahead: Errand[]) => unknown

const byDue = (one: Errand, other: Errand) => one.due.localeCompare(other.due)

/** Where he is to go on a day, in the order of the plan. */
export const errandsOf = ({ errands }: Pick<Week, 'errands'>, day: number) =>
  errands.filter((errand) => errand.day === day).toSorted(byDue)

/** An address may stand there twice: the second errand is the second stop. */
function idOf(week: Week, errand: Errand): number {
  const isThere = ({ JobID }: { JobID: number }) => JobID === errand.place.JobID
  const index = errandsOf(week, errand.day)
    .filter(({ place }) => isThere(place))
    .indexOf(errand)
  const stops = week.carrier.holdings.routes[week.driver.id].filter(({ routeDay }) => routeDay === errand.day)
  return stops.filter(isThere)[index].RouteDetailID
}

const revises = (week: Week, change: (items: RouteItem[]) => RouteItem[], until = todayMidnight()) =>
  week.carrier.revises(week.driver, until, change, Date.now())

export const takesOff: Change = (week, [errand]) => {
  const id = idOf(week, errand)
  week.errands = week.errands.filter((other) => other !== errand)
  revises(week, (items) => items.filter(({ RouteDetailID }) => RouteDetailID !== id))
}

/** He goes there tomorrow. */
export const putsOff: Change = (week, [errand]) => {
  const id = idOf(week, errand)
  const tomorrow = dayDelta(errand.day, 1)
  errand.day = tomorrow
  week.plannedDays.add(tomorrow)
  const moved = (items: RouteItem[]) => {
    const { RouteID, routeDay, date } = items.find((item) => item.routeDay === tomorrow)!
    return items.map((item) => (item.RouteDetailID === id ? { ...item, RouteID, routeDay, date } : item))
  }
  revises(week, moved, tomorrow)
}

export const changesOrder: Change = (week, [one, other]) => {
  if (!other) return
  const dues = new Map([
    [idOf(week, one), other.due],
    [idOf(week, other), one.due],
  ])
  ;[one.due, other.due] = [other.due, one.due]
  revises(week, (items) => items.map((item) => ({ ...item, due: dues.get(item.RouteDetailID) ?? item.due })))
}

/** Behind all that he has to do by day. */
export const adds: Change = (week, ahead) => {
  const { day, due } = ahead.at(-1)!
  const place = week.random.oneOf(placesOf(week.edition))
  enters(week, [{ day, place, due: formatDate(day + minutesOf(due) * MINUTE + 10 * MINUTE, 9) }])
}

const minutesOf = (due: string) => Number(due.slice(0, 2)) * 60 + Number(due.slice(3))

export function enters(week: Week, stops: Errand[]): void {
  week.errands.push(...stops)
  week.carrier.plans(week.driver, stops[0].day, stops, Date.now())
}

/** The whole day comes a second time. */
export const entersTwice: Change = (week, [{ day }]) => {
  enters(
    week,
    errandsOf(week, day).map((errand) => ({ ...errand, isCopy: true })),
  )
}

/** Of two that are alike, it deletes the first. */
export const takesOffCopies: Change = (week, [{ day }]) => {
  const isAlike = (one: RouteItem, other: RouteItem) =>
    one.routeDay === day && other.routeDay === day && one.JobID === other.JobID && one.due === other.due
  week.errands = week.errands.filter((errand) => !(errand.day === day && errand.isCopy))
  revises(week, (items) =>
    items.filter((item, index) => !items.some((later, place) => place > index && isAlike(item, later))),
  )
}

const NOT_BEGUN = {
  ...{ ItemStart: '', ItemArrive: '', ItemDepart: '', ItemEnd: '' },
  ...{ ForceArrive: '', ArriveLAT: '', ArriveLONG: '' },
}

/** The same stops come under new ids, and the server knows of no times. */
export const plansAnew: Change = (week, [{ day }]) =>
  revises(week, (items) =>
    items.map((item) => {
      if (item.routeDay !== day) return item
      const id = nextID(week.carrier.holdings)
      return { ...item, ...NOT_BEGUN, RouteDetailID: id, ScheduleID: item.JobID && id }
    }),
  )

const CHANGES = { takesOff, putsOff, changesOrder, adds, entersTwice, plansAnew }
const NAMES = Object.keys(CHANGES) as (keyof typeof CHANGES)[]

/** `ahead` is what he has still to do. Before anything else, the office mends what it has entered twice. */
export function changesPlan(week: Week, ahead: Errand[]): void {
  const day = todayMidnight()
  const byDay = ahead.filter((errand) => errand.day === day && errand.due < '20')
  const all = errandsOf(week, day)
  if (all.length === 0) return
  const isTwice = all.some(({ isCopy }) => isCopy)
  const name = isTwice ? 'takesOffCopies' : byDay.length > 1 ? week.random.oneOf(NAMES) : 'plansAnew'
  ;({ ...CHANGES, takesOffCopies })[name](week, byDay.length > 0 ? byDay : all)
  const stops = errandsOf(week, day).map(({ place, due }) => `${place.JobName} at ${due}`)
  tell(week, `the office ${name}, ${dateText(day)}: ${stops.join(', ')}`)
}
