import type { ELogData, LogItem, LogSpan, Violation } from '../../records/log/eLogData.ts'
import { BREAK_ON_DUTY, WAITED_AT_WELL } from '../../records/log/elogRow.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { isAgExemptTime } from '../day/exemptTime.ts'

/** What the driver sees beside the duties: violations, countries and exemptions. */
export type Overlay = {
  violations: Violation[]
  track: GpsPoint[]
  exemptions: ExemptionBand[]
  now: number
}

export type ExemptionBand = 'agriculture' | 'waiting' | 'restBreak' | 'shortHaul'
export type BandKind = 'border' | 'violation' | 'canada' | 'northOf60' | ExemptionBand
export type Span = Pick<LogSpan, 'startTime' | 'endTime'>
type BandSpan = Span & { kind: BandKind }

const EXEMPTIONS: Record<ExemptionBand, (item: LogItem) => boolean> = {
  agriculture: isAgExemptTime,
  waiting: ({ waitTime }) => waitTime === WAITED_AT_WELL,
  restBreak: ({ restBreakOnDuty }) => restBreakOnDuty === BREAK_ON_DUTY,
  shortHaul: ({ short100Exempt }) => short100Exempt,
}

const as = (kind: BandKind) => (span: Span) => ({
  kind,
  startTime: span.startTime,
  endTime: span.endTime,
})

/** The bands over a day's duties, in the order in which they are drawn. */
export function bandsOf({ items, border }: Pick<ELogData, 'items' | 'border'>, over?: Overlay): BandSpan[] {
  if (!over) return border.map(as('border'))

  const { violations, exemptions, now } = over
  const logged =
    items.length > 0 ? between(over.track, items[0].startTime, items[items.length - 1].endTime) : []
  const inCanada = (point: GpsPoint) => point.country === 'CA'
  const untilNow = (item: LogItem) => ({ ...item, endTime: Math.min(item.endTime, now) })
  return [
    ...border.map(as('border')),
    ...violations.map(({ startViolation, endViolation }) =>
      as('violation')({ startTime: startViolation, endTime: endViolation }),
    ),
    ...stretches(logged, inCanada).map(as('canada')),
    ...stretches(logged, (point) => inCanada(point) && point.lat > 60).map(as('northOf60')),
    ...exemptions.flatMap((kind) => items.filter(EXEMPTIONS[kind]).map(untilNow).map(as(kind))),
  ]
}

/** The track's points of this time. The whole track is in order of time, and most of it belongs to other days. */
function between(track: GpsPoint[], from: number, to: number): GpsPoint[] {
  const start = track.findIndex(({ ts }) => from <= ts)
  const end = track.findLastIndex(({ ts }) => ts < to)
  return start < 0 ? [] : track.slice(start, end + 1)
}

/** The stretches of the track that lie inside, each from its first point to its last. A single point is no stretch. */
function stretches(points: GpsPoint[], isInside: (point: GpsPoint) => boolean): Span[] {
  const spans: Span[] = []
  let open: Span | undefined
  for (const point of points) {
    if (!isInside(point)) {
      open = undefined
    } else if (open) {
      open.endTime = point.ts
    } else {
      open = { startTime: point.ts, endTime: point.ts }
      spans.push(open)
    }
  }
  return spans.filter(({ startTime, endTime }) => startTime < endTime)
}
