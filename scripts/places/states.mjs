// Writes the outlines of states and provinces, from the table of places: node scripts/places/states.mjs
import { readFileSync, writeFileSync } from 'node:fs'
import { distanceToEdge, points } from './lines.mjs'

/**
 * Each entry gives a pair of code and name, as in `['NH', 'New_Hampshire']`. The underscore keeps
 * a name of two words whole when the entry is split at its space, and it stays in the written
 * file.
 */
const STATES = `AL Alabama, AK Alaska, AZ Arizona, AR Arkansas, CA California, CO Colorado, CT Connecticut,
  DE Delaware, FL Florida, GA Georgia, HI Hawaii, ID Idaho, IL Illinois, IN Indiana, IA Iowa, KS Kansas, KY Kentucky,
  LA Louisiana, ME Maine, MD Maryland, MA Massachusetts, MI Michigan, MN Minnesota, MS Mississippi, MO Missouri,
  MT Montana, NE Nebraska, NV Nevada, NH New_Hampshire, NJ New_Jersey, NM New_Mexico, NY New_York, NC North_Carolina,
  ND North_Dakota, OH Ohio, OK Oklahoma, OR Oregon, PA Pennsylvania, RI Rhode_Island, SC South_Carolina,
  SD South_Dakota, TN Tennessee, TX Texas, UT Utah, VT Vermont, VA Virginia, WA Washington, WV West_Virginia,
  WI Wisconsin, WY Wyoming`
  .split(',')
  .map((entry) => entry.trim().split(' '))

// Where places are too few to show a border. These may reach into the other country: its outline is tested first.
const DRAWN_STATES = {
  AK: '54 -129.5, 60 -129.5, 72 -140, 72 -170.4, 53 -170.4',
  HI: '18.3 -154.4, 22.6 -154.4, 22.6 -160.6, 18.3 -160.6',
}
/**
 * Latitude and longitude of corner after corner. The shapes overlap: Quebec's box also covers
 * ground inside Ontario and Newfoundland, and Nunavut reaches into Northwest. The narrower ones
 * stand first, so a search that takes the first match depends on this order.
 */
const PROVINCES = {
  Alberta:
    '48.9 -110.005, 60 -110.005, 60 -120, 53.8 -120, 52.9 -118.45, 52 -117.1, 51.45 -116.29, 50.5 -114.9, 49.63 -114.69, 48.9 -114',
  BritishColumbia: '48 -114, 60 -114, 60 -139.1, 58 -139.1, 48 -130',
  Manitoba: '48.9 -95.15, 52.83 -95.15, 56.85 -89, 60 -92, 60 -102, 55.8 -102, 48.9 -101.36',
  Newfoundland: `46.3 -52, 53 -52, 60.5 -64.4, 58.5 -64, 54.7 -63.6, 55 -67.2, 52.9 -67.1, 52 -66.3, 52 -57.1,
    51.3 -57.1, 47.6 -59.9, 46.3 -56`,
  Northwest:
    '60 -102, 64.2 -102, 65.5 -112.5, 67.8 -120.7, 70 -117, 70 -110, 74.7 -110, 74.7 -141.1, 60 -141.1',
  Nunavut: '60 -102, 60 -80, 62.9 -78.5, 62.7 -73, 61 -65, 61 -60, 74.7 -60, 74.7 -121, 64.2 -121',
  Ontario: `41.6 -83.3, 43 -78, 45 -74.35, 45.57 -74.39, 45.64 -74.8, 45.58 -75.2, 45.46 -75.67, 45.37 -75.83,
    45.52 -76.1, 45.47 -76.4, 45.85 -77.05, 46.2 -77.7, 46.32 -78.7, 46.7 -79.1, 47.5 -79.52, 55 -79.52, 57 -89,
    57 -95.2, 47.5 -95.2`,
  Quebec: '43 -79.6, 43 -57, 63 -57, 63 -79.6',
  Saskatchewan: '48.9 -101.3, 60 -101.3, 60 -110.1, 48.9 -110.1',
}

/** Degrees. */
const CELL = 0.05
/** Cells beyond its last place at which a state ends. */
const REACH = 16
/**
 * The loop in `coarse` ends with one index more than this, 45, of which the first is then dropped.
 */
const MOST_CORNERS = 44

function places() {
  let fields
  const lines = readFileSync('src/data/gazetteer/places.generated.txt', 'utf8').split('\n')
  return lines.flatMap((line) => {
    const given = line.split('|')
    // An empty column means the same as in the row above: after a row with TX, 30.1 and -97.2, one
    // that gives only 30.2 is still in TX at -97.2. So rows must be read in order, and those of
    // another country can't be skipped before this step.
    fields = fields?.map((above, column) => given[column] || above) ?? given
    const [, , state, lat, lon, , , country] = fields
    return country === '0' ? [{ state, lat: Number(lat), lon: Number(lon) }] : []
  })
}

/** Each cell of the map belongs to the state of its nearest place. */
function cellsByState() {
  const nearest = new Map()
  for (const { state, lat, lon } of places()) {
    const [y, x] = [lat / CELL, lon / CELL]
    // A degree of longitude shrinks towards the pole, at 60° to half. Without this factor, places
    // to the east and west would count as too far away.
    const narrowing = Math.cos((lat * Math.PI) / 180)
    for (let row = Math.floor(y) - REACH; row <= y + REACH; row++) {
      for (let column = Math.floor(x) - REACH; column <= x + REACH; column++) {
        const away = Math.hypot(row + 0.5 - y, (column + 0.5 - x) * narrowing)
        const cell = `${row} ${column}`
        // For a cell without an owner the comparison is with undefined, thus false, and the place
        // takes it. At equal distance the earlier place keeps it.
        if (!(nearest.get(cell)?.away <= away)) nearest.set(cell, { state, away })
      }
    }
  }
  return (code) => new Set([...nearest].filter(([, { state }]) => state === code).map(([cell]) => cell))
}

/** The longest way around the cells: a state's main land, without its holes and stray places. */
function border(cells) {
  const onward = new Map()
  for (const cell of cells) {
    const [row, column] = cell.split(' ').map(Number)
    // Clockwise from the south-west, with north up. Side n runs from corner n to the next, and
    // `beside[n]` is the cell across it, so both lists must keep the same order.
    const corners = [
      `${row} ${column}`,
      `${row + 1} ${column}`,
      `${row + 1} ${column + 1}`,
      `${row} ${column + 1}`,
    ]
    const beside = [
      `${row} ${column - 1}`,
      `${row + 1} ${column}`,
      `${row} ${column + 1}`,
      `${row - 1} ${column}`,
    ]
    for (const [side, from] of corners.entries()) {
      // Only a side without a neighbour of the same state is border. Where two cells touch at just
      // a corner, two sides leave from it, hence a list.
      if (!cells.has(beside[side])) onward.set(from, [...(onward.get(from) ?? []), corners[(side + 1) % 4]])
    }
  }
  const ways = [...onward.keys()].map((start) => {
    const way = []
    // Each step uses up its side, so no side is walked twice and the walk stops back at its start,
    // which is pushed last. A single cell gives four corners.
    for (let corner = onward.get(start).pop(); corner; corner = onward.get(corner).pop()) way.push(corner)
    return way
  })
  const longest = ways.reduce((one, other) => (other.length > one.length ? other : one))
  // Rounding removes the noise of the multiplication: 3 * 0.05 would be 0.15000000000000002.
  return longest.map((corner) => corner.split(' ').map((cell) => Number((cell * CELL).toFixed(2))))
}

/** Corner after corner, always the one that lies farthest from those that are kept. */
function coarse(outline) {
  const kept = [0, outline.length - 1]
  while (kept.length <= MOST_CORNERS) {
    const away = outline.map((corner, index) => {
      // The kept corners on either side of this one are the ends of its edge: with 0, 40 and 90
      // kept, corner 55 is measured against the edge from 40 to 90.
      const next = kept.findIndex((other) => other >= index)
      return next === 0 ? 0 : distanceToEdge(corner, outline[kept[next - 1]], outline[kept[next]])
    })
    const farthest = away.indexOf(Math.max(...away))
    if (away[farthest] < CELL / 2) break
    kept.push(farthest)
    // The search above needs ascending indexes. Without the comparison, sort would put 10 before
    // 9.
    kept.sort((one, other) => one - other)
  }
  // The first corner is only one cell's side away from the last, so the closed shape hardly
  // changes without it.
  return kept.slice(1).map((index) => outline[index])
}

/**
 * All states compete for the cells at once, so that neighbours meet at a common border.
 */
const cellsOf = cellsByState()
const outlineOf = (code) => (DRAWN_STATES[code] ? points(DRAWN_STATES[code]) : coarse(border(cellsOf(code))))
const outlines = [
  ...STATES.map(([code, state]) => ({ country: 'US', state, outline: outlineOf(code) })),
  ...Object.entries(PROVINCES).map(([state, drawn]) => ({ country: 'CA', state, outline: points(drawn) })),
]
writeFileSync('src/places/states.generated.json', `${JSON.stringify(outlines)}\n`)
