import { labelsAt } from './labels.ts'
import { allShapes, type Line, type Spot } from './shapes.ts'

const SIZE = 256
/** Names are drawn if they stand in the tile or so many px around it: from there they may reach into it. */
const MARGIN = 80

type View = { left: number; top: number; scale: number }

/** A square of the map, as an SVG picture. What lies beyond the states, land or water, is of one colour. */
export function mapTile(zoom: number, column: number, row: number): string {
  const view = { left: column * SIZE, top: row * SIZE, scale: SIZE * 2 ** zoom }
  const { land, borders, roads } = allShapes()
  const road = zoom < 7 ? 1.5 : 3
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}">
<rect width="100%" height="100%" fill="#ebe7dc"/>
<path d="${paths(land, view)}" fill="#fbfaf6"/>
<g fill="none" stroke-linejoin="round"><path d="${paths(borders, view)}" stroke="#a9b4ba"/>
<path d="${paths(roads, view)}" stroke="#e2a468" stroke-width="${road}"/></g>
<g font-family="system-ui,sans-serif" font-size="11" fill="#4c5860" stroke="#fff" stroke-width="3" paint-order="stroke" text-anchor="middle">
${names(zoom, view)}</g></svg>`
}

const place = ([across, down]: Spot, { left, top, scale }: View): Spot => [
  across * scale - left,
  down * scale - top,
]

const names = (zoom: number, view: View) =>
  labelsAt(zoom)
    .map(({ name, spot }) => ({ name, at: place(spot, view) }))
    .filter(({ at }) => isNear(at))
    .map(
      ({ name, at: [x, y] }) =>
        `<text x="${x.toFixed()}" y="${y.toFixed()}">${name.replaceAll('&', '&amp;')}</text>`,
    )
    .join('\n')

const isNear = (spot: Spot) => spot.every((at) => at > -MARGIN && at < SIZE + MARGIN)

const paths = (lines: Line[], view: View) =>
  lines
    .filter(({ from, to }) => {
      const [[left, top], [right, bottom]] = [place(from, view), place(to, view)]
      return right > 0 && bottom > 0 && left < SIZE && top < SIZE
    })
    .map(({ spots }) => `M${seen(spots.map((spot) => place(spot, view))).join(' ')}`)
    .join('')

/** Only the points that make a difference to this tile: a state has thousands, and most tiles see none of them. */
function seen(spots: Spot[]): string[] {
  const kept = [spots[0]]
  for (const [index, spot] of spots.entries()) {
    const [before, after] = [kept.at(-1)!, spots[index + 1] ?? spot]
    const isClose = Math.abs(spot[0] - before[0]) + Math.abs(spot[1] - before[1]) < 1
    const isBeyond = (beyond(before) & beyond(spot) & beyond(after)) !== 0
    const isLast = index === spots.length - 1
    if (isLast || !(isClose || isBeyond)) kept.push(spot)
  }
  return kept.map((spot) => spot.map((at) => at.toFixed(1)).join(' '))
}

/** Beyond which sides of the tile a point lies: one bit for each side. */
const beyond = ([x, y]: Spot) =>
  (x < -4 ? 1 : 0) | (x > SIZE + 4 ? 2 : 0) | (y < -4 ? 4 : 0) | (y > SIZE + 4 ? 8 : 0)
