// Today's vehicle and load are the papers of its day like any other. But the truck's engine, the carrier's lists and half the app change them
// where they stand (`routeData`): what has changed there since anybody looked, the driver has said.
import { isAlike } from '../core/changes.ts'
import { record } from '../core/record.ts'
import { FACT_NAMES, noPapers, OF_DAY, type Papers, papersIn } from '../records/route/papers.ts'
import { routeData } from '../records/route/routeData.ts'
import { grownOld, keepWords, pick, say, wordsOn } from './words.ts'

const noted = record(() => ({ day: 0, papers: noPapers() }))

export const presentPapers = () => papersIn('route', routeData) as Papers

/** They are the carrier's word by now, or those of the last run. */
export const notePresent = () => Object.assign(noted, { day: routeData.RouteDate, papers: presentPapers() })

/** What nobody has `saved` yet yields to any other word. */
export function hearPresent(isSaved?: 'saved'): void {
  const [day, now] = [routeData.RouteDate, presentPapers()]
  if (day !== noted.day) beginOn(day, now)
  const changed = FACT_NAMES.filter((fact) => !isAlike(now[fact], noted.papers[fact]))
  say(day, pick(now, changed), noted.papers)
  if (!isSaved) keepWords(day, { ...wordsOn(day), ...grownOld(pick(wordsOn(day), changed)) })
  notePresent()
}

/** The vehicle goes on into the next day, and what he has said of it. */
function beginOn(day: number, now: Papers): void {
  const last = wordsOn(noted.day)
  // Of a day that hasn't come, as the clock had run ahead, or before the carrier has told which it is, all is today's.
  const isOver = 0 < noted.day && noted.day < day
  const vehicle = FACT_NAMES.filter((fact) => !OF_DAY.includes(fact))
  if (!isOver) keepWords(noted.day, {})
  keepWords(day, { ...(isOver ? pick(last, vehicle) : last), ...wordsOn(day) })
  Object.assign(noted.papers, pick(now, OF_DAY))
}
