// What the office makes of a day while the driver is under way.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { nextID } from '../carrier/holdings.ts'
import type { RouteItem } from '../carrier/route/routeDays.ts'
import type { Errand } from './office.ts'
import { dateText, enters, tell, type Week } from './week.ts'

type Change = (week: Week, ahead: Errand[]) => unknown

const byDue = (one: Errand, other: Errand) => one.due.localeCompare(other.due)

/** Where the driver is to go on a day, in the order of the plan. */
export const errandsOf = ({ errands }: Pick<Week, 'errands'>, day: number) =>
  errands.filter((errand) => errand.day === day).toSorted(byDue)

const revises = (week: Week, change: (items: RouteItem[]) => RouteItem[], until = todayMidnight()) =>
  week.carrier.revises(week.driver, until, change, Date.now())

export const takesOff: Change = (week, [errand]) => {
  week.errands = week.errands.filter((other) => other !== errand)
  revises(week, (items) => items.filter(({ RouteDetailID }) => RouteDetailID !== errand.id))
}

/** The driver goes there tomorrow instead. */
export const putsOff: Change = (week, [errand]) => {
  const tomorrow = dayDelta(errand.day, 1)
  errand.day = tomorrow
  week.plannedDays.add(tomorrow)
  const moved = (items: RouteItem[]) => {
    const { RouteID, routeDay, date } = items.find((item) => item.routeDay === tomorrow)!
    return items.map((item) =>
      item.RouteDetailID === errand.id ? { ...item, RouteID, routeDay, date } : item,
    )
  }
  revises(week, moved, tomorrow)
}

export const changesOrder: Change = (week, [one, other]) => {
  if (!other) return
  const dues = new Map([
    [one.id, other.due],
    [other.id, one.due],
  ])
  ;[one.due, other.due] = [other.due, one.due]
  revises(week, (items) => items.map((item) => ({ ...item, due: dues.get(item.RouteDetailID) ?? item.due })))
}

/** Adds a stop after all that the driver still has to do by day. */
export const adds: Change = (week, ahead) => {
  const { day, due } = ahead.at(-1)!
  // Where he has brought yesterday's load today, nobody could tell for which of the two a visit was.
  const late = week.visits.filter((visit) => visit.day < day && visit.arrivedAt > day)
  const place = week.random.oneOf(week.town.filter((other) => !late.some((visit) => visit.place === other)))
  enters(week, [{ day, place, due: formatDate(day + minutesOf(due) * MINUTE + 10 * MINUTE, 'HH:mm') }])
}

const minutesOf = (due: string) => Number(due.slice(0, 2)) * 60 + Number(due.slice(3))

/** The whole day comes a second time. */
export const entersTwice: Change = (week, [{ day }]) => {
  enters(
    week,
    errandsOf(week, day).map((errand) => ({ ...errand, copyOf: errand })),
  )
}

/** The office sees that it has entered the day twice. It deletes what it had entered first, and he drives by the copies. */
export const takesOffCopies: Change = (week, [{ day }]) => {
  const twice = errandsOf(week, day).flatMap(({ id, copyOf: first }) => (first ? { first, copy: id } : []))
  const deleted = twice.map(({ first }) => first.id)
  for (const { first, copy } of twice) first.id = copy
  week.errands = week.errands.filter(({ copyOf }) => !copyOf)
  revises(week, (items) => items.filter(({ RouteDetailID }) => !deleted.includes(RouteDetailID)))
}

const NOT_BEGUN = {
  ...{ ItemStart: '', ItemArrive: '', ItemDepart: '', ItemEnd: '' },
  ...{ ForceArrive: '', ArriveLAT: '', ArriveLONG: '' },
}

/** The stops that the office has entered come under new ids, and the server knows of no times. The phone's own stay. */
export const plansAnew: Change = (week, [{ day }]) =>
  revises(week, (items) =>
    items.map((item) => {
      const errand = errandsOf(week, day).find(({ id }) => id === item.RouteDetailID)
      if (item.routeDay !== day || (item.JobID && !errand)) return item
      const id = nextID(week.carrier.holdings)
      if (errand) errand.id = id
      return { ...item, ...NOT_BEGUN, RouteDetailID: id, ScheduleID: item.JobID && id }
    }),
  )

const CHANGES = { takesOff, putsOff, changesOrder, adds, entersTwice, plansAnew }
const NAMES = Object.keys(CHANGES) as (keyof typeof CHANGES)[]

/**
 * `ahead`: what the driver still has to do. The office can only change what it has entered. If the day was entered twice, it mends that
 * before anything else.
 */
export function changesPlan(week: Week, ahead: Errand[]): void {
  const day = todayMidnight()
  const all = errandsOf(week, day)
  const byDay = ahead.filter((errand) => all.includes(errand) && errand.due < '20')
  if (all.length === 0) return
  const isTwice = all.some(({ copyOf }) => copyOf)
  const name = isTwice ? 'takesOffCopies' : byDay.length > 1 ? week.random.oneOf(NAMES) : 'plansAnew'
  ;({ ...CHANGES, takesOffCopies })[name](week, byDay.length > 0 ? byDay : all)
  const stops = errandsOf(week, day).map(({ place, due }) => `${place.JobName} at ${due}`)
  tell(week, `the office ${name}, ${dateText(day)}: ${stops.join(', ')}`)
}
