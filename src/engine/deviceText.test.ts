// The whole way, from the simulated truck's device over the link into the tables.
import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { simulatedDay } from '../../sim/day.ts'
import { randomFrom } from '../../sim/random.ts'
import { cabOf, newHandset, startApp } from '../../sim/restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import type { Cab } from '../../sim/truck/cab.ts'
import { db } from '../config/db.ts'
import { build } from '../core/build.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { obdData } from '../records/engine/obdData.ts'
import { routeData } from '../records/route/routeData.ts'

const TRUCK_118 = 41

/** Two trips that no phone hears of. */
function drivesAlone(cab: Cab, time: SteppedTime): void {
  // Each trip lasts 40 seconds beyond its whole minutes, and a stop of five minutes with the
  // engine off follows it, so the history holds both periodic records and events.
  for (const minutes of [12, 7]) {
    cab.truck.drive()
    cab.passesUnheard(minutes * MINUTE + 40 * SECOND, time)
    cab.truck.stopEngine()
    cab.passesUnheard(5 * MINUTE, time)
  }
}

/** Every record of the device is stored, once. Only the newest one waits for the next. */
async function expectPulled({ device: { history } }: Cab, { read }: typeof db): Promise<void> {
  const rows = await read<{ told: string }>(`
    SELECT transtime || ' ' || substr(iosixstr, 1, instr(iosixstr, ',') - 1) AS told FROM periodic
    UNION ALL SELECT transtime || ' event' FROM enginetrans WHERE datastream = ''`)
  // Deleted records count as well as held ones. The newest held one is left out, since the device
  // still has it waiting. Times are cut to whole seconds, so 61,900 ms is compared as 61,000.
  const pulled = [...history.deleted, ...history.held.slice(0, -1)].map(
    ({ at, kind, rpm }) =>
      `${Math.floor(at / SECOND) * SECOND} ${kind === 'periodic' ? Math.round(rpm) : 'event'}`,
  )
  // Without this, two empty lists would be equal and the test would pass with nothing pulled.
  expect(pulled.length).toBeGreaterThan(20)
  // Sorted lists are compared rather than sets, so a record stored twice fails the test just as a
  // missing one does.
  expect(rows.map(({ told }) => told).sort()).toEqual(pulled.sort())
}

test.each([
  { air: 'is clear', percent: 0, first: 100 },
  { air: 'is clear, and the numbers wrap', percent: 0, first: 65_525 },
  { air: 'repeats, delays and now and then loses a packet', percent: 3, first: 100 },
])('the history comes whole when the air $air', async ({ percent, first }) => {
  const { cab, device, time } = await simulatedDay({ engineDevice: true })
  const { chance, oneOf } = randomFrom(first)
  Object.assign(routeData, { routeTractorID: TRUCK_118 })
  device.history.beginsAt(first)
  drivesAlone(cab, time)
  // At 3 percent, about three packets in a hundred meet trouble, and a tenth of those are lost;
  // the rest come twice or late. At 0 percent the air does nothing.
  device.air.trouble = () =>
    chance(percent) ? (chance(10) ? 'lost' : oneOf(['repeated', 'late'] as const)) : undefined

  // Stops as soon as one record is left, and gives up after 30 minutes, so a pull that hangs fails
  // in the comparison instead of looping for ever.
  for (let minute = 0; minute < 30 && device.history.held.length > 1; minute++) await time.passes(MINUTE)
  await expectPulled(cab, db)
})

test('a PT30 tells its history and then the engine', async () => {
  const { cab, truck, time } = await simulatedDay({ engineDevice: 'PT30' })
  drivesAlone(cab, time)
  build.pacificTrackEnabled = 1
  Object.assign(routeData, { routeTractorID: TRUCK_118 })
  await time.passes(4 * MINUTE)
  await expectPulled(cab, db)

  // The engine starts only after the history has been compared, so that what it adds can't disturb
  // that count.
  truck.startEngine()
  await time.passes(5 * SECOND)
  expect(obdData).toMatchObject({ ignitionOn: true, lastVIN: truck.state.vin, productName: 'PT30' })
})

test('killed at random moments of a pull, the app loses no record and doubles none', async () => {
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const cab = cabOf(carrier)
  const asked = () => cab.device.commands.filter((command) => command.startsWith('REQUEST')).length
  // Written before the first start, so that the app can know the truck of the device from the
  // beginning; records without a known truck aren't stored.
  await handset.files.write('storage/tabletpair.dat', `${cab.device.serial},${TRUCK_118},V2,60,0,3600000`)
  drivesAlone(cab, time)
  const { below, oneOf } = randomFrom(8)

  let app = await startApp(handset, carrier, { engineDevice: true })
  for (let kill = 0; kill < 8; kill++) {
    const before = asked()
    // Waits for a new request, for 300 seconds at most, so that each kill is set up while a pull
    // is under way.
    for (let second = 0; second < 300 && asked() === before; second++) await time.passes(SECOND)
    expect(asked()).toBeGreaterThan(before)

    // 'stored' stands twice in the list, so a last write that is lost comes up about one time in
    // three.
    app.life.endsAfter(1 + below(3), oneOf(['stored', 'stored', 'lost'] as const))
    while (!app.life.isDead()) await time.passes(SECOND)
    // The new app gets the same handset and carrier, and must go on from what the killed one left
    // there.
    app = await startApp(handset, carrier, { engineDevice: true })
  }
  await time.passes(6 * MINUTE)
  await expectPulled(cab, app.db)
})
