import { CHECK_PRIMARY, GET_API_SERVER, SEND_LOG_TO_SERVER } from '../../src/core/commands.ts'
import { BY_OFFICE, ON_DUTY } from '../../src/records/log/elogRow.ts'
import type { RoadName } from '../truck/roads.ts'
import { type Call, type Handler, numberOf, type Visit, zoneOf } from './call.ts'
import { ENGINE_COMMANDS, OPEN_ENGINE } from './commands/engine.ts'
import { FILE_COMMANDS } from './commands/files.ts'
import { JOB_COMMANDS } from './commands/jobs.ts'
import { LIST_COMMANDS } from './commands/lists.ts'
import { LOG_COMMANDS } from './commands/log.ts'
import { MESSAGE_COMMANDS } from './commands/messages.ts'
import { OPEN_POSITIONS, POSITION_COMMANDS } from './commands/positions.ts'
import { RECORD_COMMANDS } from './commands/records.ts'
import { SETTINGS_COMMANDS } from './commands/settings.ts'
import { OPEN_SIGN_IN, SIGN_IN_COMMANDS } from './commands/signIn.ts'
import { STOP_COMMANDS } from './commands/stops.ts'
import { VEHICLE_COMMANDS } from './commands/vehicles.ts'
import { COMPANY, type Driver } from './company.ts'
import { callUp, write } from './dispatch.ts'
import { pack, unpack } from './envelope.ts'
import { fileAt } from './files.ts'
import { firstHoldings, type Holdings, keep, type Row } from './holdings.ts'
import type { LogRow } from './logRow.ts'
import { plan, planAnew, revise } from './route/held.ts'
import type { Planned, RouteItem } from './route/routeDays.ts'
import { command, driversAtWork, proposeChange } from './support.ts'
import { type Answer, type Trouble, troubles } from './trouble.ts'

/** What a driver's phone may ask. */
const COMMANDS: Record<number, Handler> = {
  ...SIGN_IN_COMMANDS,
  ...SETTINGS_COMMANDS,
  ...LOG_COMMANDS,
  ...JOB_COMMANDS,
  ...STOP_COMMANDS,
  ...VEHICLE_COMMANDS,
  ...LIST_COMMANDS,
  ...RECORD_COMMANDS,
  ...ENGINE_COMMANDS,
  ...MESSAGE_COMMANDS,
  ...POSITION_COMMANDS,
  ...FILE_COMMANDS,
}

/** Requests that need no sign-in, or that bring user name and password themselves. */
const OPEN_COMMANDS: Record<number, Handler<Visit>> = {
  ...OPEN_SIGN_IN,
  ...OPEN_POSITIONS,
  ...OPEN_ENGINE,
  [CHECK_PRIMARY]: () => ({ R: '1' }),
}

const SCRIPT = /^\/app\/mobile\/kavjapi\d+\.php$/

export type Carrier = ReturnType<typeof openCarrier>

/**
 * The carrier's server, with its drivers' logs of the last days. A test hands it to the simulated phone:
 * `phone.http.server = carrier.answer`.
 */
export function openCarrier(now = Date.now()) {
  const holdings: Holdings = firstHoldings(now)
  const trouble = troubles()

  return {
    holdings,
    /** The server has this trouble until the next call: `carrier.suffer()` ends it. */
    suffer: (what?: Trouble) => trouble.suffer(what),

    /** A request to any of the carrier's servers. */
    async answer(url: string, body?: unknown, at = Date.now()): Promise<Answer> {
      const { origin, pathname } = new URL(url)
      const { fields, compressed } = unpack(body)
      const visit: Visit = { fields, now: at, zone: zoneOf(fields), origin, carrier: holdings }
      const work = WORK[pathname] ?? (SCRIPT.test(pathname) ? carryOut : undefined)
      return trouble.through(numberOf(fields.FUNC), () =>
        work ? pack(work(visit), compressed) : (fileAt(pathname) ?? { status: 404, text: 'Not Found' }),
      )
    },

    /** Sends all of the carrier's drivers along this road today, and tells their phones. */
    sends(road: RoadName, at = Date.now()): void {
      holdings.road = road
      for (const driver of holdings.drivers) planAnew(holdings, driver, at)
    },

    /** The office plans these stops for one of a driver's log days, and tells his phone. Answers with the job list's stops. */
    plans: (driver: Driver, day: number, stops: Planned[], at = Date.now()): RouteItem[] =>
      plan(holdings, driver, day, stops, at),

    /**
     * The office changes a driver's stops in any way: `change` gets all that are planned for him, up to the day `until`.
     */
    revises(
      driver: Driver,
      until: number,
      change: (items: RouteItem[]) => RouteItem[],
      at = Date.now(),
    ): void {
      revise(holdings, driver, until, change, at)
    },

    /** The office writes these instructions, markup and all, to every stop that is planned. */
    instructs(JobInstructions: string): void {
      for (const item of Object.values(holdings.routes).flat()) Object.assign(item, { JobInstructions })
    },

    driver: (name: string): Driver => {
      const found = holdings.drivers.find((driver) => driver.name.startsWith(name))
      if (!found) throw new Error(`${name} doesn't drive for this carrier`)
      return found
    },

    writes(text: string): void {
      for (const driver of driversAtWork(holdings)) write(holdings, driver, text)
    },

    /** The dispatcher calls every driver at work by video, until `hangsUp`. */
    calls(at = Date.now()): void {
      callUp(holdings, driversAtWork(holdings), at)
    },
    hangsUp(): void {
      holdings.calls = {}
    },

    /** The support has every phone at work do this; `details` are the command's own fields. */
    commands(code: number, details: string[] = [], at = Date.now()): void {
      for (const driver of driversAtWork(holdings)) command(holdings, driver, code, details, at)
    },

    /** The next phone that asks for its jobs must write its device log, with a look into its database, and send that. */
    fetchesDiagnostics(): void {
      Object.assign(holdings.orders, { ENABLEDEVICELOG: 1, DUMPCONSOLE: 1 })
      holdings.calledUp.push(...driversAtWork(holdings).map(({ id }) => id))
    },

    /** The office asks every driver at work for another duty at this time of his log. */
    asksForChange(time: number, change: Partial<LogRow>, at = Date.now()): void {
      for (const driver of driversAtWork(holdings)) proposeChange(holdings, driver, time, change, at)
    },

    /** The office changes the log's rows at this time. The phone learns of it when it next sends that day. */
    officeEdits(person: number, time: number, change: Partial<LogRow>): void {
      // An inspection's row spans the same time as its duty. If the office changes the duty, it stays an inspection.
      const isMeant = ({ DUTYSTATUS }: LogRow) => change.DUTYSTATUS === undefined || DUTYSTATUS <= ON_DUTY
      const holdsTime = (row: LogRow) => isMeant(row) && row.STARTTIME <= time && time < row.ENDTIME
      const log = holdings.logs[person]
      const spans = log
        .filter(holdsTime)
        .map(({ STARTTIME, ENDTIME }) => ({ from: STARTTIME, until: ENDTIME }))
      holdings.logs[person] = log.map((row) =>
        holdsTime(row) ? { ...row, ...change, EVENT_STATUS: BY_OFFICE } : row,
      )
      holdings.officeEdits[person] = [...(holdings.officeEdits[person] ?? []), ...spans]
    },
  }
}

/** Services that answer at an address of their own. */
const WORK: Partial<Record<string, (visit: Visit) => Row | Row[]>> = {
  '/getapiserver.php': bestServer,
  // It answers with a list of one.
  '/ostra/ostra_api.php': () => [{ StatusCode: 1, Token: 'let-him-in' }],
  '/quor/api/quor101.php'(visit) {
    if (visit.fields.FUNC !== SEND_LOG_TO_SERVER) return refusal('Unknown command')
    keep(visit.carrier, 'accessoryLogs', visit.fields, ['QUOR_USER', 'LOG_DATE'])
    return { RESULT: 'SUCCESS', REPORT: true }
  },
}

/** The nearest of the carrier's servers. In a browser at a desk there is only the one that was asked. */
function bestServer({ fields, origin }: Visit): Row {
  if (fields.FUNC !== GET_API_SERVER) return refusal('Unknown command')
  const nearest = origin.replace('//find.', '//near.')
  return { RESULT: 'SUCCESS', SERVERAPI: nearest, FILEAPISERVER: nearest }
}

const refusal = (MSG: string): Row => ({ RESULT: 'FAIL', MSG })

function carryOut(visit: Visit): Row {
  const command = numberOf(visit.fields.FUNC)
  if (OPEN_COMMANDS[command]) return accepted(OPEN_COMMANDS[command](visit))

  const handler = COMMANDS[command]
  if (!handler) return refusal(`Unknown command ${command}`)
  const driver = senderOf(visit)
  return driver ? accepted(handler({ ...visit, driver } satisfies Call)) : KEY_REJECTED
}

const KEY_REJECTED = { RESULT: 'SUCCESS', KEYSTATUS: 'FAIL' }

const accepted = (reply: Row | string): Row =>
  typeof reply === 'string' ? refusal(reply) : { RESULT: 'SUCCESS', KEYSTATUS: 'PASS', ...reply }

/** The driver who sent the request: user name, key and company must all be his. */
function senderOf({ fields, carrier }: Visit): Driver | undefined {
  const { USERNAME, USERKEY, COMPANYID = COMPANY.CompanyID } = fields
  const driver = carrier.drivers.find(({ id }) => id === numberOf(USERNAME))
  return driver?.key === USERKEY && numberOf(COMPANYID) === COMPANY.CompanyID ? driver : undefined
}
