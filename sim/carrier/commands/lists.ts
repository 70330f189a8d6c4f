/*
 * Answers the phone's requests for lists and lookups, and takes in what it reports about trucks
 * and trailers. The handlers share `carrier.assets`: a new vehicle is appended there and a mileage
 * report changes its entry in place, so the next asset list or position reply is built from the
 * changed data. Handlers read the request from `call.fields` and return the reply's fields as a
 * plain object.
 */
import { build } from '../../../src/core/build.ts'
import {
  GET_ACTIVE_JOBS,
  GET_ASSET_LIST,
  GET_CITY_STATE,
  GET_DOT_INSPECTION_UNLOCK_CODE,
  GET_MOBILE_VIDEOS,
  GET_PEOPLE_LIST,
  GET_PREVIOUS_ASSET_INSPECTIONS,
  GET_PRO_LOCATIONS,
  SEND_NEW_ASSETS,
  SET_ASSET_MILEAGE,
  STORE_FOB_ID,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { type Asset, DISPATCHER, firstAssets, RATES, TRUCK } from '../company.ts'
import { keep, nextID, pair } from '../holdings.ts'
import { previousInspections } from '../inspections.ts'
import { nearestArea } from '../map/towns.ts'
import { COMMODITIES, COMMUNITY } from '../places.ts'
import { contentOf } from './records.ts'

/**
 * The anchors demand the whole two-letter code. Of the codes in N, NB, NL, NS, NT and NU match,
 * while NY and NC don't and so count as US.
 */
const CANADIAN = /^(AB|BC|MB|N[BLSTU]|ON|PE|QC|SK|YT)$/

function nearestTown({ fields }: Call) {
  const { city, state, lat, lon } = nearestArea(numberOf(fields.LAT), numberOf(fields.LON))
  return { CITY: city, STATE: state, LAT: lat, LON: lon, COUNTRY: CANADIAN.test(state) ? 'CA' : 'US' }
}

/** A truck or trailer that a driver has entered. If the phone sends it twice, it is listed once. */
function addAsset(call: Call) {
  const { carrier, fields } = call
  keep(carrier, 'newAssets', contentOf(call), ['PEOPLEID', 'ASSETID', 'ASSETNAME'])
  const AN = String(fields.ASSETNAME)
  // Name and type together identify a vehicle here, not the phone's own id. A trailer may thus
  // bear the name of a truck and still get its own entry.
  const known = carrier.assets.find((asset) => asset.AN === AN && asset.AT === numberOf(fields.ASSETTYPE))
  // The first stock asset supplies the fields that the request doesn't bring. Those after the
  // spread must stay after it, or the new vehicle would take the stock one's id and name. `nextID`
  // runs only when nothing was found.
  const asset: Asset = known ?? {
    ...firstAssets()[0],
    ID: nextID(carrier),
    AN,
    AT: numberOf(fields.ASSETTYPE),
    VIN: '',
    OVIN: '',
    LP: '',
    FI: '',
  }
  if (!known) carrier.assets.push(asset)
  // Pairs the phone's id with the carrier's, so that the phone can tell which entry was meant. A
  // repeated request gets the id given the first time.
  return { APPASSETID: fields.ASSETID, ASSETID: asset.ID }
}

/**
 * Changes the held object itself. An id that matches no asset changes nothing, and the caller
 * isn't told.
 */
function changeAsset(call: Call, id: unknown, change: Partial<Asset>): void {
  const asset = call.carrier.assets.find(({ ID }) => ID === numberOf(id))
  if (asset) Object.assign(asset, change)
}

/** Where the carrier's trucks are. A truck that nobody drives stands at one of the carrier's places. */
function truckPositions({ carrier }: Call) {
  const posts = carrier.received.positions ?? []
  return carrier.assets
    .filter(({ AT }) => AT === TRUCK)
    .map(({ ID, AN }, index) => {
      const driver = carrier.drivers.find(({ truck }) => truck === ID)
      // Takes the position stored last, which need not be the one with the latest time. Without a
      // driver the id sought is undefined; positions of nobody are stored under 0, so they don't
      // match.
      const last = posts.findLast(({ PEOPLEID }) => PEOPLEID === driver?.id)
      // The index counts trucks only, since trailers are filtered out before: the second truck
      // gets the second place, wherever it stands among the assets.
      const { JobLat, JobLon } = carrier.places[index]
      return {
        AssetName: AN,
        Lat: last?.lat ?? JobLat,
        Lon: last?.lon ?? JobLon,
        LastComm: last ? 'a moment ago' : 'yesterday',
      }
    })
}

export const LIST_COMMANDS: Record<number, Handler> = {
  [GET_ACTIVE_JOBS]: ({ carrier }) => ({
    JOBS: [...carrier.places, ...(build.server40 ? COMMUNITY : [])].map(({ Polygon: _, ...place }) => ({
      ...place,
      JobDescription: '',
    })),
    CTLIST: COMMODITIES.map((commodity) => commodity.join(',')).join('|'),
  }),
  [GET_ASSET_LIST]: ({ carrier }) => ({
    ASSETS: carrier.assets,
    RATES,
    DRIVER: carrier.drivers.map(({ id, name, email }) => ({ ID: id, DR: name, PE: email })),
  }),
  [GET_PEOPLE_LIST]: ({ carrier }) => ({
    DRIVERS: [DISPATCHER, ...carrier.drivers].map(({ id, name }) => ({ ID: id, N: name })),
  }),
  [GET_PRO_LOCATIONS]: (call) => ({ T: truckPositions(call) }),
  [GET_CITY_STATE]: nearestTown,
  [SEND_NEW_ASSETS]: addAsset,
  [SET_ASSET_MILEAGE](call) {
    const { TRACTORID, ODSTART, DISTANCE } = call.fields
    // Both readings are replaced together, because `vehiclePapers` hands them out as a pair of
    // offsets taken at one moment.
    changeAsset(call, TRACTORID, { DOD: numberOf(ODSTART), EOD: numberOf(DISTANCE) })
    return { TRACTORID }
  },
  [STORE_FOB_ID]({ carrier, fields }) {
    pair(carrier, numberOf(fields.ASSETID), String(fields.FOBID))
    return {}
  },
  [GET_PREVIOUS_ASSET_INSPECTIONS]: ({ carrier, fields }) => ({
    PreviousInsp: previousInspections(carrier, fields.ASSETID, numberOf(fields.STARTDATE)),
  }),
  [GET_DOT_INSPECTION_UNLOCK_CODE]: ({ carrier, driver }) => ({
    DOT_INSPECT_UNLOCK_CODE: carrier.profiles[driver.id]?.unlockCode ?? '4471',
  }),
  [GET_MOBILE_VIDEOS]: () => ({
    TRAINING_VIDEOS: [
      { VidLink: 'https://www.vexaeld.example/videos/first-day.mp4', Description: 'Your first day' },
      { VidLink: 'https://www.vexaeld.example/videos/roadside.mp4', Description: 'A roadside inspection' },
    ],
  }),
}
