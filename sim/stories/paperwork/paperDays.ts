// Days of a driver who writes down what he does with his truck: with photos and signatures, in dead zones, saved at the next halt, and on a phone
// that ends the app as the camera opens or while he saves.
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { drivesTo } from '../../rounds/driver.ts'
import { HOME, type Spot } from '../../rounds/roads.ts'
import { dayIn } from '../../rounds/telling.ts'
import {
  isKilled,
  passes,
  rests,
  setNetwork,
  sleepsUntil,
  switchOn,
  tell,
  type Week,
} from '../../rounds/week.ts'
import {
  canadian,
  canadianRepair,
  fuel,
  inspection,
  type Paper,
  repair,
  resolution,
} from '../../weeks/papers/pages.ts'
import { type Desk, delivers, faultsOfDeliveries, newDesk, plansDay, signs } from './deliveries.ts'

/** What the driver did, and where he was then. */
export type Deed = {
  paper: Paper
  time: number
  at: Spot
  odometer: number
  photos: Spot[]
  signed?: Spot
}

type Open = Awaited<ReturnType<Paper['open']>>

async function opens({ app }: Week, paper: Paper): Promise<Open> {
  await app.pushPage(paper.opens)
  return paper.open()
}

/** Now and then the phone ends the app as the camera opens, and he opens the page again. */
async function photographs(week: Week, deed: Deed, open: Open): Promise<Open> {
  const { app, random } = week
  void open.page.takePicture()
  await passes(week, SECOND)
  if (random.chance(25)) {
    app.life.ends()
    tell(week, 'the app ended as the camera opened')
    await switchOn(week)
    return opens(week, deed.paper)
  }
  const camera = app.openCameraPage(app.pageStack.pages.at(-1)!.options as never, () => '')
  await camera.selectPicture()
  deed.photos.push(week.spot)
  await passes(week, 5 * SECOND)
  if (random.chance(20)) {
    const before = await countPhotos(week, deed)
    app.life.endsAfter(1 + random.below(3), random.oneOf(['stored', 'lost']))
    void camera.savePicture()
    await passes(week, SECOND)
    app.life.ends()
    tell(week, 'the app ended as he saved a photo')
    await switchOn(week)
    if ((await countPhotos(week, deed)) === before) deed.photos.pop()
    return opens(week, deed.paper)
  }
  await camera.savePicture()
  return open
}

/** Those at the carrier, and those that wait. A repair shares them with the inspection that found the defect. */
async function countPhotos({ app, carrier }: Week, { time }: Deed): Promise<number> {
  const rows = await app.db.read<{ mainpic: string }>('SELECT mainpic FROM picture WHERE pictime = ?', [time])
  const waiting = rows.map(({ mainpic }) => mainpic.split('/').at(-1))
  const sent = (carrier.holdings.received.pictures ?? []).filter(({ PICTIME }) => Number(PICTIME) === time)
  return new Set([...waiting, ...sent.map(({ fileName }) => fileName)]).size
}

async function saves(week: Week, { paper, signed }: Deed, { page }: Open): Promise<void> {
  const isAsked = !signed && paper.opens.startsWith('inspection')
  if (isAsked) week.app.phone.dialogs.answer('Yes')
  page.touched()
  void page.exit()
  await passes(week, 20 * SECOND)
  if (!week.app.life.isDead() && week.app.topPage() === paper.opens)
    throw new Error(`${paper.name} was not saved: ${JSON.stringify(page.errors.value)}`)
}

async function writesDown(week: Week, deeds: Deed[], paper: Paper): Promise<void> {
  const { random } = week
  const odometer = week.app.routeData.routeODEnd ?? 0
  let open = await opens(week, paper)
  open.fill()
  const deed: Deed = { paper, time: open.page.page.time, at: week.spot, odometer, photos: [] }
  deeds.push(deed)
  await passes(week, (5 + random.below(60)) * SECOND)
  for (let photos = random.below(3); photos > 0; photos--) open = await photographs(week, deed, open)
  if (random.chance(60)) {
    await signs(week, open.page.sign)
    deed.signed = week.spot
  }
  if (random.chance(30)) await drivesOn(week)

  const dies = random.chance(15)
  if (dies) week.app.life.endsAfter(1 + random.below(8), random.oneOf(['stored', 'lost']))
  await saves(week, deed, open)
  tell(
    week,
    `${paper.name}: ${deed.photos.length} photos${deed.signed ? ', signed' : ''}${dies ? ', killed' : ''}`,
  )
  if (!dies) return

  // What wasn't stored stands on its page.
  week.app.life.ends()
  await switchOn(week)
  open = await opens(week, paper)
  if (open.isFilled) await saves(week, deed, open)
  else week.app.pageStack.pages.pop()
}

async function drivesOn(week: Week): Promise<void> {
  await drivesTo(week, { ...HOME, lat: HOME.lat + (1 + week.random.below(12)) / 40 })
  await passes(week, 3 * MINUTE)
  if (week.random.chance(30)) setNetwork(week, week.isOffline)
  if (!week.isOffline && week.random.chance(20)) week.carrier.suffer({ kind: 'loses replies', times: 3 })
}

async function worksDay(week: Week, deeds: Deed[], desk: Desk, inCanada: boolean): Promise<void> {
  const { app, random } = week
  plansDay(week, desk)
  await app.setCurrentDuty(ON_DUTY)
  await passes(week, 2 * MINUTE)
  const inspects = (isAfter: boolean) =>
    writesDown(
      ...([week, deeds] as const),
      inCanada
        ? canadian(isAfter ? 2 : 1, random.chance(50))
        : inspection(1, isAfter ? 3 : 2, random.chance(50)),
    )
  await inspects(false)
  if (!inCanada && random.chance(50)) await writesDown(week, deeds, inspection(2, 2, random.chance(50)))
  for (let leg = 0; leg < 3; leg++) {
    await drivesOn(week)
    await week.app.setCurrentDuty(ON_DUTY)
    await passes(week, MINUTE)
    if (random.chance(50)) await writesDown(week, deeds, fuel)
    if (random.chance(25)) await writesDown(week, deeds, repair)
    if (random.chance(60)) await delivers(week, desk)
    const [mended] = await week.app.db.read<ElogRow>(
      'SELECT rowid, * FROM elog WHERE defects > 0 AND resolution IS NULL ORDER BY inspectiontime DESC',
    )
    if (mended && random.chance(25))
      await writesDown(week, deeds, inCanada ? canadianRepair(mended) : resolution(mended))
    if (random.chance(15)) await isKilled(week)
  }
  if (random.chance(50)) await inspects(true)
  // The carrier tells this edition the present route only. What the office plans anew of a day is to be heard before the next one begins.
  setNetwork(week, true)
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, 5 * MINUTE)
}

type Days = { week: Week; deeds: Deed[]; desk: Desk }

export async function paperDays(seed: number, days: number): Promise<Days> {
  const week = await dayIn('plain', seed * 3)
  const [deeds, desk]: [Deed[], Desk] = [[], newDesk()]
  for (let day = 0; day < days; day++) {
    await worksDay(week, deeds, desk, seed % 2 === 0)
    await sleepsUntil(week, dayDelta(todayMidnight(), 1) + 6 * HOUR)
  }
  await rests(week)
  await passes(week, 30 * MINUTE)
  return { week, deeds, desk }
}

/** What the carrier has, against what the driver did. */
export function faultsOf({ week, deeds, desk }: Days): string[] {
  const { received, logs } = week.carrier.holdings
  const { vehicleRecords = [], pictures = [], signatures = [] } = received
  const faults = faultsOfDeliveries(week, desk)
  const near = (spots: Spot[]) =>
    spots
      .map(({ lat }) => lat.toFixed(2))
      .toSorted()
      .join()
  const expectSame = (what: string, found: unknown, wanted: unknown) =>
    String(found) === String(wanted) || faults.push(`${what}: ${found}, not ${wanted}`)

  for (const { paper, time, at, odometer, signed } of deeds) {
    const what = `${paper.name} of ${new Date(time).toISOString()}`
    const records = vehicleRecords.filter(
      ({ LOGTIME, TYPE }) => Number(LOGTIME) === time && Number(TYPE) === paper.type,
    )
    expectSame(
      `${what}, places of its records`,
      near(records.map(({ LAT }) => ({ ...at, lat: Number(LAT) }))),
      near([at]),
    )
    if (paper.hasOdometer)
      expectSame(
        `${what}, odometer`,
        records.map(({ ODOMETER }) => ODOMETER),
        odometer,
      )
    const rows = logs[week.driver.id].filter(
      ({ DUTYSTATUS, INSPECTIONTIME, STARTTIME }) =>
        DUTYSTATUS === paper.status &&
        (paper === fuel ? STARTTIME === Math.floor(time / SECOND) * SECOND : Number(INSPECTIONTIME) === time),
    )
    if (paper.status)
      expectSame(
        `${what}, places in the log`,
        near(rows.map(({ LAT }) => ({ ...at, lat: Number(LAT) }))),
        near([at]),
      )
    if (!signed) continue
    const own = signatures.filter(({ RECTIME }) => Number(RECTIME) === time)
    if (own.length === 0) faults.push(`${what} lacks its signature`)
    // An inspection doesn't wait for its signature, and a purchase is told by its time alone.
    const isNamed = own.some(({ id }) => records.some(({ PICTUREID }) => Number(PICTUREID) === Number(id)))
    if (!paper.status && !isNamed) faults.push(`${what} doesn't name its signature`)
  }
  for (const time of new Set(deeds.map((deed) => deed.time))) {
    const taken = deeds.filter((deed) => deed.time === time).flatMap(({ photos }) => photos)
    const sent = pictures.filter(({ PICTIME }) => Number(PICTIME) === time)
    expectSame(
      `photos of ${new Date(time).toISOString()}`,
      near(sent.map(({ PICLAT }) => ({ ...HOME, lat: Number(PICLAT) }))),
      near(taken),
    )
  }
  if (vehicleRecords.length !== deeds.length)
    faults.push(`${vehicleRecords.length} records of ${deeds.length} deeds`)
  return faults
}
