import { markRaw } from 'vue'
import { hasDriver } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE } from '../core/units.ts'
import type { Fix } from '../platform/senses/position.ts'
import { duty } from '../records/log/duty.ts'
import { gpsList, setGpsPoints } from '../records/work/gpsList.ts'
import { handedIn, isUsable, keepAsLast } from './lastPosition.ts'
import { noteLeftRadius } from './leftRadius.ts'
import { saveGPSPoint } from './motionSpeed.ts'
import { isBelievable, isMisdated, saveGisPt, trackPosition } from './savePosition.ts'
import { pointOf } from './trackPoints.ts'

/** Takes in every position that is recorded, by the phone or the engine device. */
export function saveGISFromBackground(fix: Fix): void {
  handedIn.lastTabletPosition = markRaw(fix)
  if (!isUsable(fix)) return
  const isExact = isBelievable(trackPosition(fix))
  if (isExact) saveGPSPoint(fix)
  if (!hasDriver()) return

  notBuilt('ioSixPosition')
  notBuilt('setGpsOdometer')
  if (build.agriculture) notBuilt('agExempt')
  if (isExact) addPoint(fix)
  void saveGisPt(trackPosition(fix))
  if (!duty.dayClockedIn && !worksWithoutClock()) return
  keepAsLast(fix)
  if (!isExact) return
  void noteLeftRadius(fix)
  notBuilt('processRoute')
  notBuilt('processBorderCrossings')
}

/** These editions know no working day. */
const worksWithoutClock = () =>
  [build.ogm, build.shortHaulDriver, build.construction, build.waste].includes(1)

const POINTS_APART = 2 * MINUTE

/** The stored track has them all. An empty list is about to be read from there, as are positions that come late. */
function addPoint(fix: Fix): void {
  const points = gpsList.points.filter(({ ts }) => !isMisdated(ts, fix))
  const latest = points.at(-1)
  if (!latest || fix.at - latest.ts <= POINTS_APART) return
  const row = { ...trackPosition(fix), src: 'O' }
  setGpsPoints([...points, pointOf({ ts: fix.at, row })])
}
