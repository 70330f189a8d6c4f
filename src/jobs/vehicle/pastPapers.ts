// What waits of a day that is over: its manifest, its own route, and what the driver added to certify it. Each goes up whole, and
// nobody knows which arrives last: so whoever says more of that day, the driver or his office, says it in all of them.
import { getPeopleID } from '../../config/signIn.ts'
import { fromJson } from '../../core/values.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { type Declared, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type PastRoute, routeData, type Vehicle } from '../../records/route/routeData.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import type { Words } from '../../server/lists/ownWords.ts'

/** By its name in a day's summary: as a route names the same, and what sets it beside that, in a route's row and a manifest's. */
const PLACES: Record<keyof Declared, { inRoute: keyof Vehicle; route?: string; manifest?: string }> = {
  RouteTractorID: {
    inRoute: 'routeTractorID',
    route: 'routetractorid = ?',
    manifest: 'tractorid = nullif(?, 0)',
  },
  RouteTractorLicense: { inRoute: 'truckLicense', route: 'trucklicense = ?', manifest: 'trucklicense = ?' },
  RouteTruckNumber: { inRoute: 'truckNumber', route: 'trucknumber = ?', manifest: 'trucknumber = ?' },
  RouteTrailerID: { inRoute: 'routeTrailerID', route: 'routetrailerid = ?', manifest: 'trailerid = ?' },
  LteTrailerNumber: {
    inRoute: 'lteTrailerNumber',
    route: 'ltetrailernum = ?',
    manifest: 'ltetrailernum = ?',
  },
  CoDriverID: {
    inRoute: 'routeCoDriverID',
    route: 'routecodriverid = ?',
    manifest: 'codriverid = nullif(?, 0)',
  },
  CoDriverName: { inRoute: 'CoDriverName', route: 'codrivername = ?', manifest: 'codrivername = ?' },
  RouteTrackingID: { inRoute: 'routeTrackingID', manifest: 'shippingdoc = ?' },
  RouteODEnd: { inRoute: 'routeODEnd', route: 'routeodend = ?' },
  StartOdometerAOBRD: { inRoute: 'startOdometerAOBRD', manifest: 'startodometeraobrd = ?' },
  EndOdometerAOBRD: { inRoute: 'endOdometerAOBRD', manifest: 'endodometeraobrd = ?' },
}

/** What a route tells of its vehicle and papers, as its day's summary names them. */
export function declaredBy(route: Partial<Vehicle>): Partial<Declared> {
  const told = Object.entries(PLACES).flatMap(([name, { inRoute }]) => {
    const word = route[inRoute]
    return word === undefined ? [] : [[name, name === 'RouteTrailerID' ? [word].filter(Boolean) : word]]
  })
  return Object.fromEntries(told)
}

/** Whoever keeps the manifests of past days takes up what a route had told of its day, and `agreed` lacks. */
export const pastManifests = {
  left: (_route: Vehicle, _agreed: Partial<Vehicle>, _driver: number): Statement[] => [],
}

/** For the transaction in which it is said. */
export function papersAnew(day: number, said: Partial<Declared>): Statement[] {
  const words = (Object.keys(said) as (keyof Declared)[]).map((name) => {
    const word = said[name]
    // Only the first trailer has a place there.
    return { name, ...PLACES[name], value: Array.isArray(word) ? (word[0] ?? 0) : (word ?? null) }
  })
  const patch = (told: typeof words) =>
    JSON.stringify(Object.fromEntries(told.map(({ inRoute, value }) => [inRoute, value ?? 0])))
  const [inRoute, inManifest] = [words.filter(({ route }) => route), words.filter(({ manifest }) => manifest)]
  const ids = [day, summaryOf(day)?.LogID || day, Number(routeData.manifest[day]?.RouteID) || day]
  return [
    {
      sql: `UPDATE routedetails SET ${[...inRoute.map(({ route }) => route), 'routedata = json_patch(routedata, ?)']}
        WHERE routeid IN (?, ?, ?) AND json_valid(routedata)`,
      values: [...inRoute.map(({ value }) => value ?? 0), patch(words), ...ids],
    },
    {
      sql: 'UPDATE routedetails SET fld2 = json_patch(fld2, ?) WHERE fld1 = ?',
      values: [patch(words.filter(({ name }) => ADDED.includes(name))), day],
    },
    {
      sql: `UPDATE manifestupdate SET ${[...inManifest.map(({ manifest }) => manifest), 'routeid = routeid']}
        WHERE peopleid = ? AND routeid IN (?, ?, ?)`,
      values: [...inManifest.map(({ value }) => value), getPeopleID(), ...ids],
    },
  ]
}

/** What the driver added to a past day, as its summary names it. */
export const addedTo = ({ routeTractorID, routeTrackingID, routeODEnd }: PastRoute) => ({
  RouteTractorID: routeTractorID,
  RouteTrackingID: routeTrackingID,
  RouteODEnd: routeODEnd,
})

/** As it waits in a route's row. */
export function addedIn({ fld2 }: Pick<RoutedetailsRow, 'fld2'>): Words[] {
  const past = fromJson(fld2 ?? '') as PastRoute | undefined
  return past ? [{ day: past.date, copy: addedTo(past) }] : []
}

const ADDED: (keyof Declared)[] = ['RouteTractorID', 'RouteTrackingID', 'RouteODEnd']
