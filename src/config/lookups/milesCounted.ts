// Where each truck counted when he was in it last, and where the engine counts that the phone hears: no two trucks tell the same.
import { record } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configText, storeSettings } from '../settings.ts'

/** Below, an odometer tells nothing: a phone without an engine counts from 0. */
export const MOST_IN_A_DAY = 1500

/** While the engine was silent, the phone has counted by its positions. */
const MISCOUNTED = 20

/** What the engine told last, as the route counts, and where his truck was until then. */
const last = record(() => ({ engine: '', miles: 0, truck: 0, before: 0 }))

export function noteTold(engine: string, miles: number): void {
  const { routeTractorID: truck, routeODEnd } = routeData
  Object.assign(last, { engine, miles, truck, before: routeODEnd ?? 0 })
}

/** 0 before its first word: the last one came from another truck. */
export const toldBy = (engine: string) => (last.engine === engine ? last.miles : 0)

type Left = { truck: number; miles: number; at: number }

const leftTrucks = (): Left[] =>
  configText('LEFT_TRUCKS')
    .split(',')
    .map((left) => left.split(' ').map(Number))
    .map(([truck, miles, at]) => ({ truck, miles, at }))
    .filter(({ at }) => at > 0 && !isDue(at, DAY_UNIX))

const storeLeft = (trucks: Left[]) =>
  void storeSettings({ LEFT_TRUCKS: trucks.map(({ truck, miles, at }) => `${truck} ${miles} ${at}`).join() })

/** He may come back to it, also after his app was killed. */
export function noteLeft(): void {
  const { routeTractorID: truck, routeODEnd: miles } = routeData
  const others = leftTrucks().filter((left) => left.truck !== truck)
  if (truck && miles) storeLeft([...others, { truck, miles, at: Date.now() }])
}

/** Its engine is heard there for the first time since. False where he hadn't left it. */
export function isBackIn(truck: number): boolean {
  const left = leftTrucks()
  const others = left.filter((other) => other.truck !== truck)
  if (others.length === left.length) return false
  storeLeft(others)
  return true
}

/** Until its engine tells more. 0 for one that he hasn't had. */
export const lastOdometerOf = (truck: number) => leftTrucks().find((left) => left.truck === truck)?.miles ?? 0

/** By truck, as far as the phone knows. */
export function lastMiles(): Record<number, number> {
  const counts = [{ truck: last.truck, miles: last.before }, ...leftTrucks()]
  const telling = counts.filter(({ miles }) => miles > MOST_IN_A_DAY)
  return Object.fromEntries(telling.map(({ truck, miles }) => [truck, miles]))
}

/** Nobody drives backwards. */
export const isOfSameDay = (earlier: number, later: number) =>
  later >= earlier - MISCOUNTED && later - earlier <= MOST_IN_A_DAY
