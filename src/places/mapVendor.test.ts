/*
 * Checks both questions to the map vendor, the town of a position and the position of an address,
 * with the phone's server replaced by canned answers. A vendor that refuses gives an empty town,
 * while one that can't be reached hands over to the built-in table.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { setConfigID } from '../config/settings.ts'
import { getGoogleLocation, getMapCoordinates } from './mapVendor.ts'

/**
 * The order of the types matters: only the first two of a component are looked at.
 */
const part = (short_name: string, ...types: string[]) => ({ short_name, types })
const state = part('MO', 'administrative_area_level_1', 'political')

// In the second case the state comes from the nearest result, which has no town. The next two
// yield nothing and Duenweg, and the first name found wins.
test.each([
  {
    when: 'the nearest result has a town',
    results: [{ address_components: [part('Joplin', 'locality', 'political'), state] }],
    town: { city: 'Joplin', state: 'MO' },
  },
  {
    when: 'only the third one has',
    results: [
      { address_components: [state] },
      {},
      { address_components: [part('Duenweg', 'political', 'locality')] },
    ],
    town: { city: 'Duenweg', state: 'MO' },
  },
  { when: 'the vendor refuses', error_message: 'No key', town: { city: '', state: '' } },
  { when: 'the answer is no list', results: 'none', town: { city: '', state: '' } },
])('a position is named, when $when', async ({ town, results, error_message }) => {
  const { phone } = await simulatedDay()
  // JSON.stringify leaves out undefined fields, so only the refusing case sends an
  // `error_message`.
  phone.http.server = async () => JSON.stringify({ results, error_message })
  expect(await getGoogleLocation(37.08, -94.51)).toEqual(town)
})

test('without the vendor the built-in table names the town, and no address is found', async () => {
  const { server } = await simulatedDay()
  server.goesAway()
  expect(await getGoogleLocation(37.0842, -94.5133)).toEqual({ city: 'Joplin', state: 'MO' })
  expect(await getMapCoordinates('2815 W 20th St, Joplin')).toBeUndefined()
})

test('an address leads to its position', async () => {
  const { phone } = await simulatedDay()
  setConfigID('MAP_API_KEY', 'k-118')
  let asked = ''
  phone.http.server = async (url) => {
    asked = url
    return JSON.stringify({ results: [{ geometry: { location: { lat: 37.0655, lng: -94.542 } } }] })
  }
  expect(await getMapCoordinates('20th & Main, Joplin')).toEqual({ lat: 37.0655, lon: -94.542 })
  // The key is put in before the address. The ampersand must be encoded, or the address would end
  // after "20th".
  expect(asked).toMatch(/[?]key=k-118&address=20th[+]%26[+]Main%2C[+]Joplin$/)
})
