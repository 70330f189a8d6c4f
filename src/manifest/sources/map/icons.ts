/*
 * Builds the map's marks as inline SVG, each once when the module loads, so that markers share
 * them. Track points get an arrow turned to their bearing, or a dot.
 */
import { type DivIcon, divIcon } from 'leaflet'
import { ARROW_ANGLES, arrowAngle } from './track.ts'

/** Drawn on a sheet of 24 by 24. */
const PICTURES = {
  pin: '<path d="M12 1a7 7 0 0 0-7 7c0 5 7 13 7 13s7-8 7-13a7 7 0 0 0-7-7z"/><circle cx="12" cy="8" r="2.5" class="hole"/>',
  barn: '<path d="M2 10 12 3l10 7v12H2z"/><path d="M9 22v-7h6v7" class="hole"/>',
  truck:
    '<path d="M1 5h13v12H1zM15 9h4l4 4v4h-8z"/><circle cx="6" cy="18" r="2.5"/><circle cx="18" cy="18" r="2.5"/>',
  arrow: '<path d="m12 2 6 19-6-5-6 5z"/>',
  dot: '<circle cx="12" cy="12" r="4"/>',
}

type Picture = keyof typeof PICTURES

/**
 * `anchor` is the height in the drawing that lies on the place. The pin's tip is at 21, while the
 * barn's 12 is its middle.
 */
const icon = (picture: Picture, anchor: number, turn = 0): DivIcon =>
  divIcon({
    html: `<svg viewBox="0 0 24 24" style="rotate: ${turn}deg">${PICTURES[picture]}</svg>`,
    className: `map-mark ${picture}`,
    iconSize: [24, 24],
    iconAnchor: [12, anchor],
    popupAnchor: [0, -12],
  })

export const pinIcon = icon('pin', 21)
export const truckIcon = icon('truck', 21)
export const barnIcon = icon('barn', 12)

const arrowIcons = new Map(ARROW_ANGLES.map((angle) => [angle, icon('arrow', 21, angle)]))
const noDirection = icon('dot', 21)

/**
 * An undefined angle becomes NaN, which finds no arrow and so gives the dot.
 */
export const arrowIcon = (bearing: number): DivIcon =>
  arrowIcons.get(arrowAngle(bearing) ?? Number.NaN) ?? noDirection
