// A driver who works without a network makes stops, a location and a trailer of his own. The app is killed on the way, and
// answers of the carrier are lost: in the end it has each of them once, under its own ids.
import { afterEach, expect, test, vi } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../../src/core/build.ts'
import { DEFAULTS } from '../../../src/core/buildSettings.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, type Handset, newHandset, startApp } from '../../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList

let carrier = openCarrier()
let time: SteppedTime
let tablet: Handset
let app: App

afterEach(() => {
  vi.unstubAllGlobals()
  Object.assign(build, buildOf())
})

/** Dale signs in, and his route comes. */
async function beginsWork(clock: string, edition: Partial<EditionFlags> = {}): Promise<void> {
  // The app and the carrier are of the same edition. Each run of the app reads it anew.
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  Object.assign(build, buildOf(edition))
  setHomeTimeZone(-6, false)
  time = steppedTime(`2026-06-10T${clock}`)
  carrier = openCarrier()
  tablet = newHandset()
  await starts()
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
}

async function starts(): Promise<void> {
  app = await startApp(tablet, carrier)
  await time.passes(20 * SECOND)
}

async function isKilled(): Promise<void> {
  app.life.ends()
  await starts()
}

const locationNamed = (name: string) => app.referenceLists.activejobs.find(({ JobName }) => JobName === name)!

async function removes(name: string): Promise<void> {
  const stop = app.jobList.joblistAll.find(({ JobName }) => JobName === name)!
  await app.changeStops(stop.routeDay, { removed: [stop] })
}

async function addsNorthPit(): Promise<void> {
  const position = { lat: 37.21, lon: -94.32 }
  await app.makeLocation({ name: 'North Pit', commodityType: '1', position })
  await adds('North Pit', '09:00')
}

const adds = (name: string, stopTime: string) =>
  app.changeStops(todayMidnight(), { added: [{ place: locationNamed(name), stopTime }] })

async function hooksUp(trailer: string): Promise<void> {
  const [made] = await Promise.all([app.storeTrailer(trailer), time.passes(6 * SECOND)])
  app.takeTrailer(made![0])
  await app.saveRouteDetails()
}

const isStop = ({ JobName }: { JobName: string }) => !JobName.endsWith('of Route')
const namesOf = (items: { JobName: string }[]) => items.filter(isStop).map(({ JobName }) => JobName)

/** The stops of June 10 and later. */
const stopsAtCarrier = () =>
  carrier.holdings.routes[carrier.driver('Dale').id].filter(({ date }) => date >= '2026-06-10')

function atCarrier() {
  const { places, assets, days } = carrier.holdings
  const today = Object.values(days[carrier.driver('Dale').id]).at(-1)
  const isMade = ({ AN }: { AN: string }) => AN === 'Trailer 9001'
  return {
    stops: namesOf(stopsAtCarrier()),
    pits: places.filter(({ JobName }) => JobName === 'North Pit').length,
    trailers: assets.filter(isMade).length,
    pulls: assets.find(({ ID }) => ID === Number(today?.TRAILERID))?.AN,
  }
}

test.each([
  { after: 5, last: 'stored' },
  { after: 24, last: 'lost' },
  { after: 45, last: 'stored' },
] as const)(
  'a day’s work outlasts an end $after transactions after the network came back',
  async ({ after, last }) => {
    await beginsWork('06:00')
    carrier.suffer({ kind: 'down' })
    await addsNorthPit()
    await adds('Arkansas River Steel', '13:00')
    await hooksUp('Trailer 9001')
    await isKilled()
    expect(namesOf(app.jobList.joblistAll).toSorted()).toEqual([
      'Arkansas River Steel',
      'North Pit',
      'Ozark Grocers Distribution',
      'Rolla Building Supply',
    ])
    await removes('Rolla Building Supply')
    await removes('Arkansas River Steel')

    carrier.suffer({ kind: 'loses replies', times: 12 })
    app.life.endsAfter(after, last)
    await time.passes(2 * MINUTE)
    carrier.suffer()
    await isKilled()
    await time.passes(6 * MINUTE)

    const stops = ['Ozark Grocers Distribution', 'North Pit']
    expect(atCarrier()).toEqual({ stops, pits: 1, trailers: 1, pulls: 'Trailer 9001' })
    expect(namesOf(app.jobList.joblistAll)).toEqual(stops)
    const known = { ...carrier.holdings, received: {} }
    expect(JSON.stringify([known, app.jobList, app.referenceLists, app.routeData])).not.toMatch(
      /\b10000000\d\b/,
    )
  },
)

test('a night without a network leaves each source once on each day', async () => {
  await beginsWork('22:00', { agriculture: 1 })
  carrier.suffer({ kind: 'down' })
  await addsNorthPit()
  await time.passes(3 * HOUR)
  await isKilled()
  carrier.suffer()
  await time.passes(8 * MINUTE)

  // At midnight the phone had copied all four sources into the new day. Then it heard that the office has planned only
  // three for it.
  const planned = ['Center Creek Feeder Cattle', 'Webster County Hay', 'Phelps County Stockyard']
  const days = [...planned, 'North Pit', ...planned]
  expect(namesOf(stopsAtCarrier())).toEqual(days)
  expect(namesOf(app.jobList.joblistAll).slice(-7)).toEqual(days)
})
