/** What a Bluetooth-serial adapter read from the engine. */
export type ObddataRow = {
  rowid: number
  obdtime: number
  speed: number | null
  rpm: number | null
  modemsn: string | null
  vin: string | null
  dist: number | null
  lat: number | null
  lon: number | null
  gpstime: number | null
  odometer: string | null
  j1939: string | null
  j1708: string | null
  iosix: string | null
  uploaded: number | null
  processed: number
  unassignedprocessed: number
  city: string
  state: string
  hours: number
  engine: number
  history: number
  historyseq: number
  historytime: number
}
