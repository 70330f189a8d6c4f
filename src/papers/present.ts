// Today's vehicle and load are the papers of its day like any other. But the truck's engine, the carrier's lists and half the app change them
// where they stand (`routeData`): what has changed there since anybody looked, the driver has said.
import { isAlike } from '../core/changes.ts'
import { record } from '../core/record.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { isClockBehind } from '../recording/clock/trustedClock.ts'
import { FACT_NAMES, noPapers, OF_DAY, type Papers, papersIn } from '../records/route/papers.ts'
import { beginRoute, routeData } from '../records/route/routeData.ts'
import { grownOld, keepWords, pick, say, wordsOn } from './words.ts'

const noted = record(() => ({ day: 0, papers: noPapers() }))

export const presentPapers = () => papersIn('route', routeData) as Papers

/** They are the carrier's word by now, or those of the last run. */
export const notePresent = () => Object.assign(noted, { day: routeData.RouteDate, papers: presentPapers() })

/** What nobody has `saved` yet yields to any other word. */
export function hearPresent(isSaved?: 'saved'): void {
  followDay()
  const [day, now] = [routeData.RouteDate, presentPapers()]
  const changed = FACT_NAMES.filter((fact) => !isAlike(now[fact], noted.papers[fact]))
  say(day, pick(now, changed), noted.papers)
  if (!isSaved) keepWords(day, { ...wordsOn(day), ...grownOld(pick(wordsOn(day), changed)) })
  notePresent()
}

/** A phone that slept over midnight hasn't begun the day yet: what he says of today would count for the last one, and the other way round. */
export function beginToday(): void {
  if (routeData.RouteDate < todayMidnight() && !isClockBehind()) beginRoute(todayMidnight())
  followDay()
}

/** The vehicle goes on into the next day, and what he has said of it. */
function followDay(): void {
  const [last, day] = [noted.day, routeData.RouteDate]
  if (day === last) return
  const words = wordsOn(last)
  // Of a day that hasn't come, as the clock had run ahead, or before the carrier has told which it is, all is today's.
  const isOver = 0 < last && last < day
  const vehicle = FACT_NAMES.filter((fact) => !OF_DAY.includes(fact))
  if (!isOver) keepWords(last, {})
  keepWords(day, { ...(isOver ? pick(words, vehicle) : words), ...wordsOn(day) })
  Object.assign(noted, { day, papers: { ...noted.papers, ...pick(presentPapers(), OF_DAY) } })
}
