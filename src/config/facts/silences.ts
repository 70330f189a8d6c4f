import { MINUTE } from '../../core/text/units.ts'
import { configText, noteSettings, storeSettings } from '../settings.ts'

/**
 * Where a truck stood, with its odometer in miles. `of`: the truck whose odometer that is, or the name of the engine that told it. `hasMovedSince`:
 * the truck may have gone on since, unheard.
 */
export type Stand = {
  odometer: number
  of?: number | string
  lat: number
  lon: number
  hasMovedSince?: boolean
}

/** Nobody listened between these two times: the phone slept, no app ran, or the driver had another phone. */
export type Silence = {
  from: number
  until: number
  /** The driver drove when it began. */
  hasDriven: boolean
  /** Where his truck stood then. Missing if his log has no beginning of the day: he is asked in any case. */
  stand?: Stand
  /** Where the phone was when it was heard again. */
  woke?: Pick<Stand, 'lat' | 'lon'>
  /** If he had another phone then: his truck. That phone may be lost, or tell later what he did. */
  truck?: number
}

/** Those of which the driver hasn't told yet what he did. They outlast the app: he may close it before he has answered. */
export const openSilences = (): Silence[] => JSON.parse(configText('SILENCES') || '[]')

/** They go with the next write: that of his last duty, or of the time until which the app ran. */
const keep = (silences: Silence[]) => noteSettings({ SILENCES: JSON.stringify(silences) })

export const noteSilence = (silence: Silence) => keep([...openSilences(), silence])

/** Call it for each position. The first new one behind a silence is stored at once: the app may end within seconds, and the next silence begin. */
export function endSilencesAt({ at, lat, lon }: Pick<Stand, 'lat' | 'lon'> & { at: number }): void {
  const hasEnded = ({ woke, until }: Silence) => !woke && at >= until - MINUTE
  if (!openSilences().some(hasEnded)) return
  keep(openSilences().map((silence) => (hasEnded(silence) ? { ...silence, woke: { lat, lon } } : silence)))
  void storeSettings({ LAST_TIME_IN_APP: Date.now() })
}

/** There is nothing left to ask about the first one. */
export const closeSilence = () => keep(openSilences().slice(1))
