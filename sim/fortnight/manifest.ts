// How a driver tells his phone which truck and load he has.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { declare } from '../carrier/holdings.ts'
import { inspection } from '../weeks/papers/pages.ts'
import type { Load } from './diary.ts'
import { milesOf, type Person, type Vehicle, type World } from './world.ts'

type Way = (world: World, person: Person, truck: Vehicle) => Promise<void>

const PRE_TRIP = 2
export const POST_TRIP = 3

export async function inspects(
  { clock, diary }: World,
  { hands, name: who, spot }: Person,
  vehicle: Vehicle,
  trip: typeof PRE_TRIP | typeof POST_TRIP = PRE_TRIP,
): Promise<void> {
  const miles = milesOf(vehicle)
  const paper = inspection(1, trip, false)
  const written = { who, paper, at: Date.now(), spot, vehicle: vehicle.name, miles }
  diary.papers.push({ ...written, photos: 0, isSigned: false })
  const place = hands.momentNow()
  void hands.findPlace(place)
  await clock.passes(5 * SECOND)
  const chosen = {
    assetType: 1,
    trip,
    postInspection: 0,
    inspectionID: vehicle.id,
    inspectOD: miles,
  } as const
  const saved = hands.saveInspection({ ...hands.emptyForm({ inspTime: place.at }), place, ...chosen })
  await clock.passes(10 * SECOND)
  if (!(await saved)) throw new Error('The inspection was not saved')
}

export const WAYS: Record<string, Way> = {
  async 'the manifest'({ clock }, { app, hands }, { name }) {
    await hands.pushPage('routedetails')
    const manifest = hands.openManifest()
    app!.phone.dialogs.answer(name)
    await manifest.selectTruck()
    await clock.passes(5 * SECOND)
    void manifest.exit()
    await clock.passes(10 * SECOND)
    manifest.close()
  },
  async 'Start My Day'({ clock }, { app, hands }, { name }) {
    const page = hands.openStartDay()
    app!.phone.dialogs.answer(name)
    await page.selectTruck()
    await clock.passes(10 * SECOND)
    page.close()
  },
  'an inspection': inspects,
  async 'the office'({ clock, carrier: { holdings } }, { driver }, { id }) {
    const { VIN, LP } = holdings.assets.find(({ ID }) => ID === id)!
    const odometers = { STARTODOMETER: null, ENDODOMETER: null }
    declare(holdings, driver.id, todayMidnight(), {
      TRACTORID: id,
      TRACTORLICENSE: LP,
      DEV: VIN,
      ...odometers,
    })
    delete holdings.knownRoutes[driver.id]
    holdings.calledUp.push(driver.id)
    await clock.passes(3 * MINUTE)
  },
}

export async function enters(
  { clock }: World,
  { hands }: Person,
  { document, trailer }: Omit<Load, 'who' | 'at'>,
) {
  await hands.pushPage('routedetails')
  const manifest = hands.openManifest()
  manifest.fieldOf('routeTrackingID')['onUpdate:modelValue'](document)
  manifest.fieldOf('trailerName')['onUpdate:modelValue'](trailer)
  manifest.changeTrailername()
  void manifest.exit()
  await clock.passes(10 * SECOND)
  manifest.close()
}
