import { type FeatureGroup, type LatLngTuple, type Map as LeafletMap, marker } from 'leaflet'
import { GET_PRO_LOCATIONS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { isOnEarth } from '../../engine/fields.ts'
import { pinIcon, truckIcon } from '../../manifest/sources/map/icons.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { listOf, numberOf, objectOf, textOf } from '../../server/fields.ts'
import { request } from '../../server/request.ts'

export type CompanyTruck = { at: LatLngTuple; label: string }

/** Last positions of the company's trucks. Empty if the carrier doesn't answer. */
export async function getTruckPositions(): Promise<CompanyTruck[]> {
  const reply = await request(GET_PRO_LOCATIONS, {})
  if (reply.ok) return listOf(reply.value.T).map(objectOf).filter(isPlaced).map(truckOf)
  deviceLog(`[js] Failed getting Pros ${reply.why}`)
  deviceLog(`[js] Failed statusText GET_PRO_LOCATIONS ${reply.detail ?? ''}`)
  return []
}

/** The map shows all trucks at once. One at latitude 900 would make the others too small to see. */
const isPlaced = ({ Lat, Lon }: Record<string, unknown>) =>
  !!numberOf(Lat) && !!numberOf(Lon) && isOnEarth(numberOf(Lat), numberOf(Lon))

const truckOf = ({ Lat, Lon, AssetName, LastComm }: Record<string, unknown>): CompanyTruck => ({
  at: [numberOf(Lat), numberOf(Lon)],
  label: [textOf(AssetName), textOf(LastComm)].filter(Boolean).join(', '),
})

export const REGION_ZOOM = 9
const STREET_ZOOM = 14

const here = (): LatLngTuple => [lastPosition.lat, lastPosition.lon]
const isKnown = ([lat, lon]: LatLngTuple) => lat !== 0 || lon !== 0

/** Where the phone is, or else the company's address. */
export const firstView = (): LatLngTuple =>
  isKnown(here()) ? here() : [carrier.CompanyLat, carrier.CompanyLon]

/** The map library reads a plain text as HTML. */
const asText = (textContent: string) => Object.assign(document.createElement('span'), { textContent })

/** Draws the trucks and the driver anew, and zooms until all of them are in sight. */
export function drawTrucks(map: LeafletMap, marks: FeatureGroup, trucks: CompanyTruck[]): void {
  marks.clearLayers()
  for (const { at, label } of trucks)
    marker(at, { icon: truckIcon, title: label }).bindPopup(asText(label)).addTo(marks)
  // The pin takes no tap: the driver's own truck lies under it.
  if (isKnown(here())) marker(here(), { icon: pinIcon, interactive: false, keyboard: false }).addTo(marks)
  const around = marks.getBounds()
  if (around.isValid()) map.fitBounds(around, { padding: [32, 32], maxZoom: STREET_ZOOM })
}
