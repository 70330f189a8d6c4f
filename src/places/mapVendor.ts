// The map vendor names positions and finds addresses.
import { configText } from '../config/settings.ts'
import { tuning } from '../core/build.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { fromJson } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { listOf, numberOrNull, objectOf, textOf } from '../server/fields.ts'
import { getGeocoder } from '../server/hosts/addresses.ts'
import { type Reply, whileConnected } from '../server/request.ts'
import { nearestInTable } from './locationText.ts'

type Town = { city: string; state: string }

/** The town of a position. If the vendor can't be reached, it comes from the built-in table. */
export async function getGoogleLocation(lat: number, lon: number): Promise<Town> {
  const reply = await ask({ latlng: `${lat},${lon}`, sensor: 'false' })
  if (typeof reply === 'string') {
    const { city, state } = (await nearestInTable(lat, lon)) ?? {
      city: lastPosition.city,
      state: lastPosition.state,
    }
    return { city, state }
  }
  if (!reply.error_message) return townOf(listOf(reply.results))
  deviceLog(`getGoogleLocation: ${textOf(reply.error_message)}`)
  return { city: '', state: '' }
}

export async function getMapCoordinates(address: string): Promise<{ lat: number; lon: number } | undefined> {
  const reply = await ask({ address })
  if (typeof reply === 'string') {
    deviceLog(`getMapCoordinates: ${reply}`)
    return undefined
  }
  const place = objectOf(objectOf(objectOf(listOf(reply.results)[0]).geometry).location)
  const [lat, lon] = [numberOrNull(place.lat), numberOrNull(place.lng)]
  return lat === null || lon === null ? undefined : { lat, lon }
}

/** Returns the vendor's answer, or a text that tells why there is none. */
async function ask(query: Record<string, string>): Promise<Reply | string> {
  const withKey = new URLSearchParams({ key: configText('MAP_API_KEY'), ...query })
  const url = `${getGeocoder()}?${withKey}`
  const reply = await phone.http.get(url, whileConnected(tuning.apiTimeout))
  if (!reply.ok) return String(reply.status)
  const read = fromJson(reply.value)
  return read === undefined ? 'unreadable' : objectOf(read)
}

const STATE = 'administrative_area_level_1'
const TOWN = 'locality'

/** The nearest result may be a road without a town. Then the town comes from one of the next two. */
function townOf([nearest, ...others]: unknown[]): Town {
  const next = others.slice(0, 2).map((result) => partsOf(result, TOWN)[0])
  return {
    city: partsOf(nearest, TOWN).at(-1) ?? next.find(Boolean) ?? '',
    state: partsOf(nearest, STATE).at(-1) ?? '',
  }
}

const partsOf = (result: unknown, kind: string): string[] =>
  listOf(objectOf(result).address_components)
    .map(objectOf)
    .filter(({ types }) => listOf(types).slice(0, 2).includes(kind))
    .map(({ short_name }) => textOf(short_name))
