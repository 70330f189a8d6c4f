/** A position of the track, as the phone or the engine device gave it. */
export type GpslogRow = {
  rowid: number
  /** In ms, as a text of 13 digits: sorted as texts, they are in order of time. */
  timestamp: string
  lat: number
  lon: number
  /** A letter for the part of the app that wrote it. */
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
