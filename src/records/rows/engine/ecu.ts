/** A sample of the engine's speed on its way to the server. */
export type EcuRow = {
  id: number
  peopleid: number
  assetid: number | null
  ecutime: number
  lat: string | null
  lon: string | null
  kph: number
  rpm: number
  bearing: number
}
