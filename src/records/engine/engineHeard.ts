// Whether the engine's device is linked, and whether it talks: ask `engineHeard`. The links call `linkOpened` and `linkEnded`, and whoever
// reads a device calls `deviceSpoke`.
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { isDue, timeSince } from '../../core/time/timeSince.ts'
import { obdData } from './obdData.ts'

export type Road = 'access point' | 'Wi-Fi Direct' | 'Bluetooth LE' | 'USB' | 'Bluetooth serial'

export type Hearing = {
  /** The kind of the present link; undefined without one. */
  road?: Road
  linkedAt: number
  hasSpoken: boolean
  /** How long this device may keep silent. */
  patience: number
  /** When a device last spoke, over any link; 0 if none has in this run of the app. */
  spokeAt: number
  /** When its last word came. Before the first word: since when its silence is counted, or 0. */
  silentSince: number
  /** The day's silences of more than two minutes. */
  silences: { starttime: number; endtime: number }[]
}

const PATIENCE = 30 * SECOND

export const hearing = record<Hearing>(() => ({
  linkedAt: 0,
  hasSpoken: false,
  patience: PATIENCE,
  spokeAt: 0,
  silentSince: 0,
  silences: [],
}))

/** `none`: there is no link. `open`: there is one, and the device hasn't spoken yet. */
export function engineHeard(): 'none' | 'open' | 'talks' | 'silent' {
  if (!hearing.road) return 'none'
  if (!hearing.hasSpoken) return 'open'
  return timeSince(hearing.spokeAt) > hearing.patience ? 'silent' : 'talks'
}

/** The engine tells a speed, 0 too. A device may talk whose engine tells none. */
export const tellsSpeed = () => engineHeard() === 'talks' && !isDue(obdData.speedHeardAt, hearing.patience)

/** The engine tells a speed, and at least one since the link began has counted as the truck's (`speedRule.ts`). */
export const speedBroadcasting = () => tellsSpeed() && obdData.lastEngineSpeedTime >= hearing.linkedAt

/** A device on these two roads can't tell what the truck did while no phone listened. One that isn't linked yet may. */
export const remembersDrives = () => hearing.road !== 'USB' && hearing.road !== 'Bluetooth serial'

/** `pause`: for a device that speaks only when it is asked, the time between two questions. */
export function linkOpened(road: Road, pause = 0): void {
  const patience = Math.max(PATIENCE, 3 * pause)
  Object.assign(hearing, { road, linkedAt: Date.now(), hasSpoken: false, patience })
}

/** Does nothing if another kind of link has already taken its place. */
export function linkEnded(road: Road): void {
  if (hearing.road === road) hearing.road = undefined
}

/** Call for all that a device sends, also if it can't be read. It comes in many pieces, so `hearing` changes once a second at most. */
export function deviceSpoke(): void {
  const { hasSpoken, spokeAt, silentSince } = hearing
  const now = Date.now()
  if (hasSpoken && Math.floor(now / SECOND) === Math.floor(spokeAt / SECOND)) return
  if (silentSince && now - silentSince > 2 * MINUTE)
    hearing.silences.push({ starttime: silentSince, endtime: now })
  Object.assign(hearing, { hasSpoken: true, spokeAt: now, silentSince: now })
}
