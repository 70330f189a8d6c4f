import {
  type CircleOptions,
  circle,
  type LatLngExpression,
  type Map as LeafletMap,
  map,
  tileLayer,
} from 'leaflet'
import 'leaflet/dist/leaflet.css'
import './tileMap.css'
import { configText } from '../../../config/settings.ts'

/** Without a network the map has no tiles, but still shows what is drawn on it. */
export function openMap(area: HTMLElement, center: LatLngExpression, zoom: number): LeafletMap {
  const opened = map(area, { attributionControl: false }).setView(center, zoom)
  tileLayer(configText('OPEN_STREET_MAP_PATH')).addTo(opened)
  return opened
}

/** A location counts as reached within a mile. */
const ARRIVAL_METERS = 1609.34
/** 172.5 statute miles are 150 air miles. */
const EXEMPT_METERS = 277_611.84

const BLUE = '#009DD9'
const GREEN = '#8cc152'
const GREY = '#4a4c4c'

const filled = (color: string): CircleOptions => ({ color, fillOpacity: 0.5 })

export const exemptRadius = (at: LatLngExpression) => circle(at, { radius: EXEMPT_METERS, ...filled(GREEN) })
export const arrivalArea = (at: LatLngExpression, isExempt = true) =>
  circle(at, { radius: ARRIVAL_METERS, ...filled(isExempt ? BLUE : GREY) })

/** Names come from the server and from drivers: they are text, never markup. */
export function linesOf(...lines: string[]): HTMLElement {
  const content = document.createElement('div')
  content.append(
    ...lines.map((line) => {
      const paragraph = document.createElement('div')
      paragraph.textContent = line
      return paragraph
    }),
  )
  return content
}
