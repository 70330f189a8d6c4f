/*
 * Puts the last position, the sources and the truck's track on a Leaflet map. Each source gets a
 * barn and an arrival area, and an exempt source also its exemption radius. The areas come back in
 * the order of `sources`, so a caller can find one by index.
 */
import { type Circle, type LatLngTuple, type Map as LeafletMap, marker } from 'leaflet'
import { formatDate } from '../../../core/time/dateTexts.ts'
import type { GpsPoint } from '../../../records/route/gpsList.ts'
import type { RouteItem } from '../../../records/route/jobList.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { arrowIcon, barnIcon, pinIcon } from './icons.ts'
import { arrivalArea, exemptRadius, linesOf } from './tileMap.ts'

export const STATE_ZOOM = 7

export const isExemptSource = ({ WorkName }: RouteItem) => WorkName === '1'
export const placeOf = ({ JobLat, JobLon }: RouteItem): LatLngTuple => [JobLat, JobLon]

/**
 * A time of 0 means that it hasn't happened, and gives the text for none.
 */
const when = (time: number, none: string) => (time ? formatDate(time, 'MM-DD HH:mm') : none)

/**
 * Returns a function, which Leaflet calls when the popup opens. The times are therefore read then,
 * not when the map is drawn.
 */
const popupOf =
  ({ JobName, ItemArrive, ItemDepart }: RouteItem) =>
  () =>
    linesOf(
      JobName,
      `Arrival: ${when(ItemArrive, 'No Arrival')}`,
      `Departure: ${when(ItemDepart, 'No Departure')}`,
    )

/** Draws the sources, and where the truck was. Returns the arrival area of each source, so that its popup can be opened. */
export function showCommodityOnMap(map: LeafletMap, sources: RouteItem[], track: GpsPoint[]): Circle[] {
  const here: LatLngTuple = [lastPosition.lat, lastPosition.lon]
  map.setView(here, STATE_ZOOM)
  marker(here, { icon: pinIcon, keyboard: false }).addTo(map)
  for (const source of sources.filter(isExemptSource))
    exemptRadius(placeOf(source)).bindPopup(popupOf(source)).addTo(map)
  for (const { ts, lat, lon, speed, bearing } of track) {
    // -1 stands for no bearing. A point with speed 54.8 and bearing 90 reads "54 mph, bearing:90",
    // as the speed is cut, not rounded.
    const direction = bearing === -1 ? 'None' : bearing
    const label = `${formatDate(ts, 'MM-DD HH:mm')}, ${Math.trunc(speed)} mph, bearing:${direction}`
    marker([lat, lon], { icon: arrowIcon(bearing), keyboard: false })
      .bindPopup(() => linesOf(label))
      .addTo(map)
  }
  const areas = sources.map((source) => {
    marker(placeOf(source), { icon: barnIcon, title: source.JobName }).bindPopup(popupOf(source)).addTo(map)
    return arrivalArea(placeOf(source), isExemptSource(source)).bindPopup(popupOf(source)).addTo(map)
  })
  const last = track.at(-1)
  // The end of the track wins over the last known position as the centre. With an empty track the
  // first view stays.
  if (last) map.setView([last.lat, last.lon], STATE_ZOOM)
  return areas
}
