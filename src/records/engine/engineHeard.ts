// Is the engine heard? The links tell when they begin and end, whoever reads a device that it spoke; all others ask `engineHeard`.
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'

export type Road = 'access point' | 'Wi-Fi Direct' | 'Bluetooth LE' | 'USB' | 'Bluetooth serial'

export type Hearing = {
  /** Of the present link; undefined without one. */
  road?: Road
  linkedAt: number
  /** Over this link. */
  hasSpoken: boolean
  /** How long this device may keep silent. */
  patience: number
  /** When a device last spoke, over whatever link; 0 before the first word of the run. */
  spokeAt: number
  /** Since its last word; before the first one, since somebody counts its silence, or 0. */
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

/** `none`: no link. `open`: one that hasn't said anything yet. */
export function engineHeard(): 'none' | 'open' | 'talks' | 'silent' {
  if (!hearing.road) return 'none'
  if (!hearing.hasSpoken) return 'open'
  return timeSince(hearing.spokeAt) > hearing.patience ? 'silent' : 'talks'
}

/** A device on these two roads can't tell what the truck did while no phone listened. */
export const remembersDrives = () => hearing.road !== 'USB' && hearing.road !== 'Bluetooth serial'

/** `pause`: between two words of a device that speaks only when it is asked. */
export function linkOpened(road: Road, pause = 0): void {
  const patience = Math.max(PATIENCE, 3 * pause)
  Object.assign(hearing, { road, linkedAt: Date.now(), hasSpoken: false, patience })
}

/** Another road may have taken its place. */
export function linkEnded(road: Road): void {
  if (hearing.road === road) hearing.road = undefined
}

/** Any word counts, also one that can't be read. It comes in many pieces: whoever watches hears of one a second. */
export function deviceSpoke(): void {
  const { hasSpoken, spokeAt, silentSince } = hearing
  const now = Date.now()
  if (hasSpoken && Math.floor(now / SECOND) === Math.floor(spokeAt / SECOND)) return
  if (silentSince && now - silentSince > 2 * MINUTE)
    hearing.silences.push({ starttime: silentSince, endtime: now })
  Object.assign(hearing, { hasSpoken: true, spokeAt: now, silentSince: now })
}
