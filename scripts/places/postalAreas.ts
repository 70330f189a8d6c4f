// The public list of Canadian postal areas has lost its accents, its capitals and whatever a comma cut off.

/** As the public lists have it. */
export type ListedArea = { zip: string; city: string; state: string; latitude: number; longitude: number }

/** Here a comma in the name cost the row its position too. */
const BROKEN: Record<string, { city: string; lat: number; lon: number } | undefined> = {
  E1H: { city: 'Lakeville, Shediac Bridge', lat: 46.1506, lon: -64.6791 },
  E2E: { city: 'Rothesay, Quispamsis', lat: 45.4165, lon: -65.9814 },
  E2H: { city: 'Saint John Northeast, Renforth', lat: 45.3481, lon: -66.0106 },
  E3C: { city: 'Fredericton Southwest, New Maryland', lat: 45.9356, lon: -66.6916 },
  K0C: { city: 'Stormont, Dundas and Glengarry United Counties (Alexandria)', lat: 45.2228, lon: -74.8936 },
  K0H: { city: 'Frontenac County, Addington County (Sydenham)', lat: 44.5917, lon: -76.6 },
  K0K: {
    city: 'Quinte Shores, East Northumberland County & Prince Edward County (Picton)',
    lat: 44.0594,
    lon: -77.4406,
  },
  P0M: { city: 'Algoma, Sudbury District and Greater Sudbury (Chelmsford)', lat: 46.1329, lon: -81.6 },
  V0N: { city: 'North Island, Sunshine Coast (Whistler)', lat: 50.6, lon: -126.93 },
}

const upper = (text: string) => text.toUpperCase()
const lower = (text: string) => text.toLowerCase()

// One after the other.
const MENDS: [lost: RegExp, mended: string | ((text: string) => string)][] = [
  [/C\uFFFDte/g, 'Cote'],
  [/(?<![a-z])\uFFFDle/g, 'Ile'],
  [/j\uFFFDr\uFFFDme/g, 'jerome'],
  [/Ch\uFFFDteau/g, 'Chateau'],
  [/gr\uFFFDce/g, 'grace'],
  [/fran\uFFFDois/g, 'francois'],
  [/A\uFFFDores/g, 'Acores'],
  [/(?<![a-z])\uFFFD/gi, 'E'],
  [/\uFFFD/g, 'e'],
  [/- /g, '-'],
  [/(?<![a-z'])[a-z]/gi, upper],
  [/(?<=[a-z] |-)(And|Of|De|Du|Des|La|Le|Les|Sur|Aux?|Offices)\b/gi, lower],
  [/-A-/g, lower],
  [/\bMc[a-z]/g, (start) => `Mc${upper(start[2])}`],
  [/\b([NS][ew]|Y[a-z]{2}|Uwo|Ubc|Sfu|Cfb|Cn|Rcm|Po|[A-Z]\d[a-z])\b/g, upper],
  [/'s\b/g, 's'],
  [/\bD'/g, "d'"],
  [/'[a-z]/g, upper],
  [/'/g, ''],
  [/of The/, 'of the'],
  [/Underground City/, 'Underground city'],
]

export function postalArea({ zip, city, state, latitude, longitude }: ListedArea) {
  const name = MENDS.reduce(
    // The types of `replace` take a text or a function, but not either.
    (text, [lost, mended]) => text.replace(lost, mended as string),
    city,
  )
  return { city: isRural(zip) ? name : townOf(name, state), lat: latitude, lon: longitude, ...BROKEN[zip] }
}

/** It covers a region. In brackets stands its chief place, which may be a hundred miles away: without the region that would be untrue. */
const isRural = (zip: string) => zip[1] === '0'

/** "London (South White Oaks / Central Westminster)" is London. Some areas are a single office in their town. */
const townOf = (name: string, state: string) =>
  name
    .replace(/ \(.*/, '')
    .replace(/ (Stn A|Business Reply) .*/, '')
    .replace(/^Government of Canada (Ottawa) .*/, '$1')
    .replace(new RegExp(`( ${state.replace(' and ', ' (and|&) ')})? Provincial Government$`), '')
