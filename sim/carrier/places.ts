// The places that the carrier knows: its own yards, its customers, a border crossing and the farms that it fetches from.

/** The kinds of places, as the phone knows them. */
export const CUSTOMER = 0
export const NO_PLACE = 1
export const YARD = 2
export const BORDER = 4
export const SOURCE = 5

export const OWN_COMPANY = 1184

export type Place = {
  JobID: number
  JobName: string
  JobAddress: string
  JobCity: string
  JobState: string
  JobZipcode: string
  JobLat: number
  JobLon: number
  JobLocationBased: number
  /** The corners of its fence, each "latitude,longitude"; without one a circle counts. */
  Polygon: string[]
  CompanyID: number
  /** Its commodity, an id of `COMMODITIES`; 0 is none. */
  CTIDX: number
}

const place = (
  JobID: number,
  JobName: string,
  JobAddress: string,
  [JobCity, JobState, JobZipcode]: [string, string, string],
  [JobLat, JobLon]: [number, number],
  more: Partial<Place> = {},
): Place => ({
  JobID,
  JobName,
  JobAddress,
  JobCity,
  JobState,
  JobZipcode,
  JobLat,
  JobLon,
  JobLocationBased: CUSTOMER,
  Polygon: [],
  CompanyID: OWN_COMPANY,
  CTIDX: 0,
  ...more,
})

/** Some 250 m from side to side. */
const fenceAround = (lat: number, lon: number) =>
  [
    [-1, -1],
    [-1, 1],
    [1, 1],
    [1, -1],
  ].map(([north, east]) => `${(lat + north * 0.0011).toFixed(4)},${(lon + east * 0.0014).toFixed(4)}`)

export const LIVESTOCK = 1
const HAY = 2
/** No load, but the type of the places that a short-haul driver's phone makes. */
const REPORTING_LOCATION = 19

/** Id, name, and 1 where its transport needs no 30-minute break. */
export const COMMODITIES = [
  [LIVESTOCK, 'Livestock', 1],
  [HAY, 'Hay and feed', 0],
  [REPORTING_LOCATION, 'Home Terminal', 0],
] as const

export const PLACES = {
  yard: place(301, 'Spring River Yard', '2815 W 20th St', ['Joplin', 'MO', '64804'], [37.0655, -94.542], {
    JobLocationBased: YARD,
    Polygon: fenceAround(37.0655, -94.542),
  }),
  grocer: place(
    302,
    'Ozark Grocers Distribution',
    '2130 N Le Compte Rd',
    ['Springfield', 'MO', '65802'],
    [37.2366, -93.2217],
  ),
  lumber: place(303, 'Rolla Building Supply', '1405 Hwy 72 E', ['Rolla', 'MO', '65401'], [37.943, -91.761]),
  coldStore: place(
    304,
    'Gateway Cold Storage',
    '8801 Hall St',
    ['Saint Louis', 'MO', '63147'],
    [38.696, -90.226],
  ),
  steel: place(305, 'Arkansas River Steel', '2400 W 41st St', ['Tulsa', 'OK', '74107'], [36.1045, -96.017]),
  paper: place(
    306,
    'Sooner Paper Products',
    '1020 SE 44th St',
    ['Oklahoma City', 'OK', '73129'],
    [35.421, -97.499],
  ),
  windsor: place(
    307,
    'Spring River Windsor Terminal',
    '3495 Russell St',
    ['Windsor', 'ON', 'N9C 1E7'],
    [42.291, -83.083],
    { JobLocationBased: YARD, Polygon: fenceAround(42.291, -83.083) },
  ),
  dairy: place(
    308,
    'Thames Valley Dairy',
    '1020 Hargrieve Rd',
    ['London', 'ON', 'N6E 1P5'],
    [42.9385, -81.229],
  ),
  produce: place(
    309,
    'Lakeshore Produce Terminal',
    '165 The Queensway',
    ['Toronto', 'ON', 'M8Y 1H8'],
    [43.63, -79.4805],
  ),
  cannery: place(310, 'River Raisin Cannery', '905 E Front St', ['Monroe', 'MI', '48161'], [41.93, -83.37]),
  customs: place(
    311,
    'Windsor border crossing',
    '780 Huron Church Rd',
    ['Windsor', 'ON', 'N9C 2K2'],
    [42.306, -83.07],
    { JobLocationBased: BORDER },
  ),
  crossDock: place(
    312,
    'Spring River Cross-Dock',
    '3902 S Range Line Rd',
    ['Joplin', 'MO', '64804'],
    [37.0405, -94.478],
    { JobLocationBased: YARD, Polygon: fenceAround(37.0405, -94.478) },
  ),
  feeders: place(
    321,
    'Center Creek Feeder Cattle',
    '4410 County Rd 30',
    ['Sarcoxie', 'MO', '64862'],
    [37.0765, -94.123],
    { JobLocationBased: SOURCE, CTIDX: LIVESTOCK },
  ),
  hayBarn: place(
    322,
    'Webster County Hay',
    '1187 State Hwy W',
    ['Marshfield', 'MO', '65706'],
    [37.345, -92.918],
    { JobLocationBased: SOURCE, CTIDX: HAY },
  ),
  stockyard: place(
    323,
    'Phelps County Stockyard',
    '12050 County Rd 3000',
    ['Saint James', 'MO', '65559'],
    [38.006, -91.613],
    { JobLocationBased: SOURCE, CTIDX: LIVESTOCK },
  ),
  beetFarm: place(
    324,
    'Essex Sugar Beets',
    '6210 County Rd 42',
    ['Tilbury', 'ON', 'N0P 2L0'],
    [42.26, -82.433],
    { JobLocationBased: SOURCE, CTIDX: HAY },
  ),
} satisfies Record<string, Place>

export type PlaceName = keyof typeof PLACES

/** "HH:MM", by the home terminal's clock. */
export type Stay = { place: PlaceName; arrives: string; leaves: string }

const NEIGHBOUR = 2290

/** Other carriers' places, which a driver may take over. A row without an id is a heading. */
export const COMMUNITY: Place[] = [
  place(-1, '---------------- Community ----------------', '', ['', '', ''], [0, 0], { CompanyID: 0 }),
  place(8801, 'Niangua Dairy Farm', '220 Dogwood Rd', ['Niangua', 'MO', '65713'], [37.388, -92.831], {
    JobLocationBased: SOURCE,
    CompanyID: NEIGHBOUR,
    CTIDX: LIVESTOCK,
  }),
  place(8802, 'Lebanon Grain Elevator', '815 Mill Creek Rd', ['Lebanon', 'MO', '65536'], [37.682, -92.653], {
    JobLocationBased: SOURCE,
    CompanyID: NEIGHBOUR,
    CTIDX: HAY,
  }),
  place(8803, 'Chatham Feed Mill', '64 Inshes Ave', ['Chatham', 'ON', 'N7M 2Y8'], [42.376, -82.15], {
    JobLocationBased: SOURCE,
    CompanyID: NEIGHBOUR,
  }),
]

/** If the carrier has this place, a driver's 30-minute break becomes a stop of his route. */
export const BREAK_PLACE: Place = place(390, '30 Minute Break', '', ['', '', ''], [0, 0], {
  JobLocationBased: NO_PLACE,
})
