// What he writes down at the stops of his day, while the office plans that day anew: each time, the same stops get other ids.
import { SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import type { FilePath } from '../../../src/platform/storage/files.ts'
import type { RouteItem } from '../../../src/records/route/jobList.ts'
import { nextID } from '../../carrier/holdings.ts'
import type { Spot } from '../../rounds/roads.ts'
import { enters, passes, switchOn, tell, type Week } from '../../rounds/week.ts'

/** A stop, as a person would say it: the second time at Customer 1, on Tuesday. */
type Called = { place: number; day: number; turn: number }

export type Desk = {
  /** Which stop each id has meant, and which plan it was of. */
  ids: Map<number, { called: string; plan: number }>
  /** How many photos the carrier had when the office planned anew. */
  photosBefore: number[]
  /** The last check number of each stop. */
  checks: Map<string, string>
  photos: { time: number; called: string; at: Spot }[]
}

export const newDesk = (): Desk => ({ ids: new Map(), photosBefore: [], checks: new Map(), photos: [] })

const nameOf = ({ place, day, turn }: Called) => `${place} (${turn}) on ${new Date(day).toISOString()}`

type Item = Pick<RouteItem, 'JobID' | 'routeDay' | 'RouteDetailID'>

function calledIn<Stop extends Item>(items: Stop[]): [stop: Stop, called: string][] {
  const stops = items.filter(({ JobID }) => JobID > 0)
  return stops.map((stop) => {
    const same = stops.filter(({ JobID, routeDay }) => JobID === stop.JobID && routeDay === stop.routeDay)
    return [stop, nameOf({ place: stop.JobID, day: stop.routeDay, turn: same.indexOf(stop) })]
  })
}

const atOffice = ({ carrier, driver }: Week) => carrier.holdings.routes[driver.id]

function note(week: Week, { ids, photosBefore }: Desk): void {
  for (const [{ RouteDetailID }, called] of calledIn(atOffice(week)))
    if (!ids.has(RouteDetailID)) ids.set(RouteDetailID, { called, plan: photosBefore.length })
}

/** He is sent to one customer twice. */
export function plansDay(week: Week, desk: Desk): void {
  const [first, second] = week.town
  const stops = [first, second, first].map((place, hour) => ({
    ...{ day: todayMidnight(), place },
    due: `${10 + hour}:00`,
  }))
  enters(week, stops)
  note(week, desk)
}

export function plansAnew(week: Week, desk: Desk): void {
  const { carrier, driver } = week
  desk.photosBefore.push(carrier.holdings.received.pictures?.length ?? 0)
  carrier.revises(driver, todayMidnight(), (items) =>
    items.map((item) => {
      if (item.routeDay !== todayMidnight() || item.JobID <= 0) return item
      const id = nextID(carrier.holdings)
      return { ...item, RouteDetailID: id, ScheduleID: id }
    }),
  )
  note(week, desk)
  tell(week, 'the office plans the day anew')
}

async function opens({ app }: Week, called: string) {
  const { openJobDetails } = await import('../../../src/jobs/delivery/jobDetails.ts')
  const { waitingDelivery } = await import('../../../src/jobs/delivery/deliveryRow.ts')
  const [stop] = calledIn(app.jobList.joblistAll).find(([, name]) => name === called)!
  await app.pushPage('jobdetails', { RouteDetailID: stop.RouteDetailID })
  return openJobDetails(stop, await waitingDelivery(stop))
}

/** He delivers at one of today's stops: a check, a signature, a photo of the load. */
export async function delivers(week: Week, desk: Desk): Promise<void> {
  const { random } = week
  const mayPlanAnew = () => random.chance(25) && plansAnew(week, desk)
  const stops = calledIn(week.app.jobList.joblistAll).filter(
    ([{ routeDay, documents }]) => routeDay === todayMidnight() && documents.length > 0,
  )
  if (stops.length === 0) return
  const [, called] = random.oneOf(stops)
  let details = await opens(week, called)
  const check = String(1000 + random.below(9000))
  details.page.CheckNum = check
  mayPlanAnew()
  await passes(week, (5 + random.below(60)) * SECOND)
  if (random.chance(20)) {
    week.app.life.ends()
    tell(week, 'the app ended while he delivered')
    await switchOn(week)
    details = await opens(week, called)
  }
  await signs(week, details.getSignature)
  desk.checks.set(called, details.page.CheckNum === check ? check : `${check}, but the page has lost it`)
  mayPlanAnew()
  await photographs(week, desk, called, details.stop())
  mayPlanAnew()
  void details.exit()
  await passes(week, 5 * SECOND)
  details.close()
  tell(week, `delivered at ${called}, check ${check}`)
}

/** `getSignature` opens the page for the signature, and Hank signs there. */
export async function signs(week: Week, getSignature: () => Promise<unknown>): Promise<void> {
  const { app } = week
  const signing = getSignature()
  await passes(week, 2 * SECOND)
  const filePath: FilePath = `cache/tempfiles/${Date.now()}.png`
  await app.phone.files.write(filePath, 'ink')
  const { signed } = app.pageStack.pages.at(-1)!.options as { signed(signature: object): void }
  app.pageStack.pages.pop()
  signed({ dataURL: '', filePath, sigJobContact: 'Hank' })
  await signing
}

async function photographs(week: Week, desk: Desk, called: string, { RouteDetailID }: RouteItem) {
  const { app, spot: at } = week
  const time = Date.now()
  await app.pushPage('camera', { RouteDetailID, picTime: time })
  const camera = app.openCameraPage({ RouteDetailID, picTime: time }, () => '')
  await camera.selectPicture()
  await passes(week, (1 + week.random.below(90)) * SECOND)
  await camera.savePicture()
  desk.photos.push({ time, called, at })
}

/** What the carrier has of these deliveries, against what the driver did. */
export function faultsOfDeliveries(week: Week, { ids, photosBefore, checks, photos }: Desk): string[] {
  const stops = new Map(calledIn(atOffice(week)).map(([stop, called]) => [called, stop]))
  const { pictures = [] } = week.carrier.holdings.received
  return [
    ...[...checks].flatMap(([called, check]) => {
      const { CheckNum, Signed } = stops.get(called)!
      return CheckNum === check && Signed === 'Y'
        ? []
        : [`${called} has check ${CheckNum}, signed ${Signed}, not ${check}`]
    }),
    ...photos.flatMap(({ time, called, at }) => {
      const index = pictures.findIndex(({ PICTIME }) => Number(PICTIME) === time)
      if (index < 0) return [`the photo at ${called} is missing`]
      const id = ids.get(Number(pictures[index].ROUTEDETAILID))
      const plan = photosBefore.filter((before) => before <= index).length
      const isThere = Math.abs(Number(pictures[index].PICLAT) - at.lat) < 0.01
      return id?.called === called && id.plan >= plan && isThere
        ? []
        : [`the photo at ${called} was sent to ${id?.called} of plan ${id?.plan}, not ${plan}; ${isThere}`]
    }),
  ]
}
