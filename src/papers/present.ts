// Today's truck and load stand in `routeData`, where the engine, the carrier's lists and many pages change them directly. To find out what
// the driver has said, they are compared with a copy: whatever differs from it is his. Whoever writes the carrier's word there renews the
// copy.
import { isAlike } from '../core/changes.ts'
import { record } from '../core/record.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { isClockBehind } from '../recording/clock/trustedClock.ts'
import { FACT_NAMES, noPapers, OF_DAY, type Papers, papersIn } from '../records/route/papers.ts'
import { beginRoute, routeData } from '../records/route/routeData.ts'
import { grownOld, keepWords, pick, say, wordsOn } from './words.ts'

const noted = record(() => ({ day: 0, papers: noPapers() }))

export const presentPapers = () => papersIn('route', routeData) as Papers

/** Renews the copy. Call after `routeData` has taken the carrier's word, or what the last run knew. */
export const notePresent = () => Object.assign(noted, { day: routeData.RouteDate, papers: presentPapers() })

/** Notes what has changed in `routeData` as said by the driver. Unless that is being `saved`, it yields to whatever else the carrier says. */
export function hearPresent(isSaved?: 'saved'): void {
  followDay()
  const [day, now] = [routeData.RouteDate, presentPapers()]
  const changed = FACT_NAMES.filter((fact) => !isAlike(now[fact], noted.papers[fact]))
  say(day, pick(now, changed), noted.papers)
  if (!isSaved) keepWords(day, { ...wordsOn(day), ...grownOld(pick(wordsOn(day), changed)) })
  notePresent()
}

/**
 * A phone that slept over midnight hasn't begun the new day yet. Without this call, what the driver says of today would count for
 * yesterday, and the document with which he completes yesterday would be today's, too.
 */
export function beginToday(): void {
  if (routeData.RouteDate < todayMidnight() && !isClockBehind()) beginRoute(todayMidnight())
  followDay()
}

/** The driver goes on with the same vehicle on the next day, so what he has said of it, and the carrier lacks, counts for that day, too. */
function followDay(): void {
  const [last, day] = [noted.day, routeData.RouteDate]
  if (day === last) return
  const words = wordsOn(last)
  // `last` is 0 until the carrier has told the route's day, and a day to come if the clock had run ahead. All that was said of such a day
  // is about this one.
  const isOver = 0 < last && last < day
  const vehicle = FACT_NAMES.filter((fact) => !OF_DAY.includes(fact))
  if (!isOver) keepWords(last, {})
  keepWords(day, { ...(isOver ? pick(words, vehicle) : words), ...wordsOn(day) })
  Object.assign(noted, { day, papers: { ...noted.papers, ...pick(presentPapers(), OF_DAY) } })
}
