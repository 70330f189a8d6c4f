/** A position of the track, as the phone or the engine device gave it. */
export type GpslogRow = {
  rowid: number
  /** In ms, as text of 13 digits, so that text order is time order. */
  timestamp: string
  lat: number
  lon: number
  /** Who wrote it, by letter. */
  src: string
  /** Hours, positive west of UTC. */
  timezone: number
  /** Metres. */
  accuracy: string
  /** Metres a second. */
  speed: string
  bearing: string
  currentduty: string | null
  peopleid: number | null
  assetid: number | null
}
