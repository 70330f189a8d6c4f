import { SECOND } from '../../src/core/text/units.ts'
import type { App } from '../restart/startApp.ts'
import { ROAD_NAMES, road, type Spot } from '../truck/roads.ts'

/** Where along the road a driver on foot is, and where he walks to. */
export type Feet = { km: number; to: number }

/** Too far for a phone to hear the trucks of the yard. */
export const PUMPS_KM = 0.12

const WALKED_IN_A_SECOND_KM = 0.0014

const way = road(ROAD_NAMES[0])
export const spotAt = (km: number): Spot => way.at(km)

/** The driver walks on for a second, and his phone goes with him. */
export function walkOn({ feet, app }: { feet?: Feet; app: App }): void {
  if (!feet || app.life.isDead()) return
  const step = Math.min(Math.max(feet.to - feet.km, -WALKED_IN_A_SECOND_KM), WALKED_IN_A_SECOND_KM)
  feet.km += step
  const { lat, lon, headingDegrees } = spotAt(feet.km)
  app.phone.position.moveTo({
    at: Date.now(),
    lat: lat + 0.00003 * Math.sin(Date.now() / (7 * SECOND)),
    lon,
    accuracyMeters: 6,
    speedMetersPerSecond: Math.abs(step) * 1000,
    headingDegrees,
  })
}
