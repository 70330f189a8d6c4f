// The driver leaves his truck and rides away in another car, his phone in his pocket: home, to a lunch, over the border. In the twin of his day
// the phone lies in the yard meanwhile. All that his log, his carrier and an officer are told is the same.
import { KM_CONV, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { type ElogRow, INTERMEDIATE_LOG, OFF_DUTY } from '../../../src/records/log/elogRow.ts'
import { summaryOf } from '../../carrier/summaries.ts'
import { timeText } from '../../weeks/week.ts'
import { AT_TRUCK, type Cabin, note, openCabin, sleeps, type Wish } from './cabin.ts'

/** The carrier's settings for a driver who is exempt while he works within the short-haul radius. */
export const RADIUS = { Rules: { Cycle: 2, RestartCycle: 2, Country: 0, ShortHaul100Exception: 1 } }

/** How many degrees to the north and to the east of the truck each place lies. In Toledo, the one over the border is in Canada. */
const PLACES = {
  home: [0.2, 0],
  'a far home': [0.5, 0],
  'a lunch': [0.05, 0],
  'the lake': [2.9, 0],
  'over the border': [0.4, 0.95],
} as const
const KM_OF_DEGREE = 111.2

/** Towns have lights: of four minutes in a car, it stands for 25 seconds. */
const isRolling = (seconds: number) => seconds % 240 < 215
const rolledIn = (seconds: number) => Math.floor(seconds / 240) * 215 + Math.min(seconds % 240, 215)

type Trip = { cabin: Cabin; rides: boolean; to: keyof typeof PLACES; seen: string[] }

async function goes({ cabin, rides, to }: Trip, way: 'there' | 'back', phone: string): Promise<void> {
  const { cab, time, truck } = cabin
  const { lat, lon } = truck.state.spot
  const [north, east] = PLACES[to]
  const km = Math.hypot(north, east) * KM_OF_DEGREE
  const kmh = km > 50 ? 110 : 65
  const began = Date.now()
  let lasts = 0
  while (rolledIn(lasts) * kmh < km * 3600) lasts++
  if (rides)
    cabin.away = () => {
      const seconds = (Date.now() - began) / SECOND
      const part = Math.min(1, (rolledIn(seconds) * kmh) / 3600 / km)
      const isAway = way === 'there' ? part : 1 - part
      const speedMetersPerSecond = seconds < lasts && isRolling(seconds) ? kmh / 3.6 : 0
      return { lat: lat + north * isAway, lon: lon + east * isAway, speedMetersPerSecond }
    }
  cab.device.leavesRange()
  if (phone === 'asleep') sleeps(cabin, lasts * SECOND)
  else await time.passes(lasts * SECOND)
}

const STEPS: Record<string, (trip: Trip, ...told: string[]) => unknown> = {
  ...Object.fromEntries(
    Object.entries(AT_TRUCK).map(([form, step]) => [
      form,
      ({ cabin }: Trip, ...told) => step(cabin, ...told),
    ]),
  ),
  'rides to (home|a far home|a lunch|the lake|over the border), his phone (awake|asleep)': async (
    trip,
    place,
    how,
  ) => {
    trip.to = place as Trip['to']
    await goes(trip, 'there', how)
  },
  'rides back, his phone (awake|asleep)': async (trip, how) => {
    await goes(trip, 'back', how)
    trip.cabin.away = undefined
    trip.cabin.cab.device.comesInRange()
    await trip.cabin.time.passes(MINUTE)
  },
  'looks at his hours': async ({ seen, cabin }) => {
    await cabin.time.passes(2 * MINUTE)
    const { exemptionText } = await import('../../../src/manifest/sources/agExemptText.ts')
    // The way to the edge counts from the farm that he has left last, or heads for: a phone that rides away has left it.
    const [farm] = exemptionText().split(' - ')
    seen.push(`${timeText(Date.now())} reads ${await hoursRead()}, ${farm}`)
  },
  async 'looks at his stops'({ seen }) {
    const { knownVisits } = await import('../../../src/location/stops/routeDay.ts')
    for (const { came, left } of knownVisits())
      seen.push(`the truck stood from ${timeText(came)} to ${left && timeText(left)}`)
  },
}

async function hoursRead(): Promise<string> {
  const { ownHours } = await import('../../../src/config/facts/ruleChoices.ts')
  const { driveHoursRemaining, shiftHoursRemaining, cycleHoursRemaining, endShiftReset } = ownHours()
  const left = [driveHoursRemaining, shiftHoursRemaining, cycleHoursRemaining]
  return [...left.map((ms) => ms && Math.round(ms / MINUTE)), endShiftReset && timeText(endShiftReset)].join()
}

/** A farm's note in a rest ends with the day's last position, and tells the way from where he rests: both are his phone's. */
const FARM = /\|Agriculture Exemption.*?\|/
const withoutFarm = (reason: string) => reason.replace(FARM, '').trim()

/**
 * A farm's note comes with the phone's first position after its sleep. A phone that lies in the yard tells that minutes later than one that rides. So a
 * duty in which the note begins is one row here.
 */
const withWholeNotes = (rows: ElogRow[]) =>
  rows.reduce<ElogRow[]>((whole, row) => {
    const before = whole.at(-1)
    const goesOn = before?.status === row.status && before.endtime === row.starttime
    const begins = goesOn && !FARM.test(before.reason) && FARM.test(row.reason)
    return begins ? whole.with(-1, { ...row, starttime: before.starttime }) : whole.concat(row)
  }, [])

/** The log on the phone and at the carrier, with its odometers, notes and violations. */
async function told({ cabin, seen }: Trip): Promise<string[]> {
  const { app, began, carrier, driver, time } = cabin
  await time.passes(5 * MINUTE)
  const lines = [...seen]
  const zone = { standardOffset: -6, noDst: false }
  for (let day = dayDelta(began, 0); day <= todayMidnight(); day = dayDelta(day, 1)) {
    const rows = (await app.readDay(day)).filter(({ status }) => status !== INTERMEDIATE_LOG)
    const whole = withWholeNotes(rows)
    for (const { status, starttime, endtime, odometer, eventstatus, reason } of whole)
      lines.push(
        `${timeText(starttime)}-${timeText(endtime)} ${status}/${eventstatus} at ${odometer} ${status === OFF_DUTY ? withoutFarm(reason) : reason.trim()}`,
      )
    const notes = rows.filter((row) => !whole.some(({ starttime }) => starttime === row.starttime))
    // The phone tells the present day's last odometer later.
    const { STARTODOMETER, ENDODOMETER } = summaryOf({ carrier: carrier.holdings, driver, zone }, day)
    const isOver = day < todayMidnight()
    lines.push(`${timeText(day)} the carrier's day: ${STARTODOMETER}-${isOver ? ENDODOMETER : ''}`)
    for (const { DUTYSTATUS, STARTTIME, ODOMETER } of carrier.holdings.logs[driver.id])
      if (
        dayDelta(STARTTIME, 0) === day &&
        DUTYSTATUS !== INTERMEDIATE_LOG &&
        !notes.some(({ starttime }) => starttime === STARTTIME)
      )
        lines.push(`${timeText(STARTTIME)} ${DUTYSTATUS} at ${ODOMETER}, the carrier reads`)
  }
  return lines
}

export async function tellDay(wish: Wish, steps: string[], rides = true) {
  const cabin = await openCabin(wish)
  const trip: Trip = { cabin, rides, to: 'home', seen: [] }
  for (const text of steps) {
    const [form, step] = Object.entries(STEPS).find(([form]) => new RegExp(`^${form}$`).test(text)) ?? []
    if (!form || !step) throw new Error(`No step is called ${text}`)
    note(cabin, `- ${text}; the truck has ${Math.round(cabin.truck.state.odometerKm / KM_CONV)} miles`)
    await step(trip, ...new RegExp(`^${form}$`).exec(text)!.slice(1))
  }
  return { told: await told(trip), story: cabin.story }
}

const MILES = /\b\d{5,6}\b|\b\d+(?= Air Miles)/g
/** In miles. A phone that counts the way by its positions rounds it otherwise after a pause. */
const TOLERANCE = 2
const TIMES = /\b(\d+):(\d\d):\d\d/g
/** In minutes. The app looks every ten seconds whether the truck moves: a drive that ends as a minute does may end in the next one. */
const LATE = 1

function tellsSame(line: string, other: string): boolean {
  const [miles, others] = [line, other].map((text) => (text.match(MILES) ?? []).map(Number))
  const [times, otherTimes] = [line, other].map((text) =>
    [...text.matchAll(TIMES)].map(([, hour, minute]) => Number(hour) * 60 + Number(minute)),
  )
  const isNear =
    miles.every((count, place) => Math.abs(count - others[place]) <= TOLERANCE) &&
    times.every((time, place) => Math.abs(time - otherTimes[place]) <= LATE)
  const words = (text: string) => text.replaceAll(MILES, '').replaceAll(TIMES, '')
  return words(line) === words(other) && isNear
}

/** What the ride has changed: empty, or a line for each difference. */
export async function changedByRides(wish: Wish, steps: string[]): Promise<string[]> {
  const parked = await tellDay(wish, steps, false)
  const ridden = await tellDay(wish, steps)
  const without = (lines: string[], others: string[]) =>
    lines.filter((line) => !others.some((other) => tellsSame(line, other)))
  const changes = [
    ...without(parked.told, ridden.told).map((line) => `- ${line}`),
    ...without(ridden.told, parked.told).map((line) => `+ ${line}`),
  ]
  return changes.length > 0
    ? ['', JSON.stringify(wish), steps.join('; '), ...ridden.story, '', ...changes]
    : []
}
