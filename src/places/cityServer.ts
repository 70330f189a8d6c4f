import { db } from '../config/db.ts'
import { configNumber } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { GET_CITY_STATE } from '../core/commands.ts'
import { checkConnection, connection } from '../core/screen/connection.ts'
import { MINUTE } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import type { ElogRow } from '../records/log/elogRow.ts'
import { textOf } from '../server/fields.ts'
import { request } from '../server/request.ts'
import { addCity, type City, knownCities } from './cityCache.ts'
import { getCountry } from './outlines.ts'

const { after } = ownTimers()

/** Asks the carrier's server for the place near a position. Undefined if it can't be reached, or knows none. */
export async function getCityStateServer(lat: number, lon: number): Promise<City | undefined> {
  if (!lat || !lon) return undefined
  const reply = await request(GET_CITY_STATE, { LAT: lat, LON: lon })
  const found = reply.ok ? cityOf(reply.value) : undefined
  if (found) await addCity(found)
  return found
}

function cityOf({ CITY, STATE, LAT, LON, COUNTRY }: Record<string, unknown>): City | undefined {
  const [city, state] = [CITY, STATE].map((name) => textOf(name).replaceAll("'", ''))
  const [lat, lon] = [Number(LAT), Number(LON)]
  if (!city || !state || !lat || !lon) return undefined
  return { city, state, lat, lon, country: textOf(COUNTRY) || getCountry(lat, lon) }
}

/** Fetches the names of the last days' places once a run, and only over Wi-Fi, where the data cost the driver nothing. */
export function refreshCitiesLater(): void {
  after('city refresh', 10 * MINUTE, () => {
    checkConnection()
    if (connection.wifiConnected && configNumber('USE_GOOGLE_FOR_LOCATION') === 0)
      void updateCitiesFromServer()
  })
}

/** Fetches the places of yesterday's and today's log, so that they can be named without a network, too. */
export async function updateCitiesFromServer(): Promise<void> {
  const rows = await db.read<Pick<ElogRow, 'city' | 'state' | 'lat' | 'lon'>>(
    'SELECT city, state, lat, lon FROM elog WHERE peopleid = ? AND status BETWEEN 0 AND 3 AND logdate >= ?',
    [getPeopleID(), dayDelta(Date.now(), -1)],
  )
  // Asked one after the other, so that the server is asked once for several rows of one place.
  for (const { city, state, lat, lon } of rows) {
    const isKnown = (await knownCities()).some((known) => known.city === city && known.state === state)
    if (!isKnown) await getCityStateServer(Number(lat), Number(lon))
  }
}
