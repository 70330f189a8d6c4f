// Commands by which the carrier's support steers a phone. They are sent as messages that the driver doesn't see.
import { build } from '../../src/core/build.ts'
import { setToMidnightTz } from '../../src/core/time/clock.ts'
import { BY_OFFICE, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { DISPATCHER, type Driver } from './company.ts'
import { type Holdings, nextID, type Row, rowsOfDay } from './holdings.ts'
import type { LogRow } from './logRow.ts'

const CHANGE_LOG = 2

const inBase64 = (text: string) => Buffer.from(text, 'utf8').toString('base64')

/** The drivers whose phones are signed in now. */
export const driversAtWork = ({ drivers, devices }: Holdings) =>
  drivers.filter(({ id }) => devices[id]?.isSignedIn)

/** Sends a command with the phone's next job list. From code 4 on, a command also says when it was given, and to whom. */
export function command(
  holdings: Holdings,
  driver: Driver,
  code: number,
  details: string[],
  now: number,
): void {
  const seconds = Math.floor(now / 1000) - build.commandEpoch
  const fields =
    code === CHANGE_LOG
      ? details.map(inBase64)
      : code <= 3
        ? details
        : [inBase64([seconds, driver.key, ...details].join('|'))]
  const id = nextID(holdings)
  const message = { MessageID: id, ScheduleID: id, FromID: DISPATCHER.id, Speed: 0, MessageRead: false }
  const held = holdings.commands[driver.id] ?? []
  holdings.commands[driver.id] = [...held, { ...message, Message: ['!!CMD', code, ...fields].join('|') }]
  holdings.calledUp.push(driver.id)
}

/** The office proposes a change of the log's rows at this time. The driver accepts it or not. */
export function proposeChange(
  holdings: Holdings,
  driver: Driver,
  time: number,
  change: Partial<LogRow>,
  now: number,
): void {
  const day = setToMidnightTz(time, driver.zone)
  const sessionid = nextID(holdings)
  const lines = rowsOfDay(holdings.logs[driver.id] ?? [], day, driver.zone)
    .map((row) =>
      row.DUTYSTATUS <= ON_DUTY && row.STARTTIME <= time && time < row.ENDTIME
        ? { ...row, ...change, EVENT_STATUS: BY_OFFICE }
        : row,
    )
    .map((row) => JSON.stringify({ ...columnsOf(row), peopleid: driver.id, logdate: day, sessionid }))
  command(holdings, driver, CHANGE_LOG, [lines.join('\n')], now)
}

/** A row with the column names of the phone's table. A value that is 0 on the way is null there. */
const columnsOf = (row: LogRow): Row => ({
  status: row.DUTYSTATUS,
  starttime: row.STARTTIME,
  endtime: row.ENDTIME,
  eventstatus: row.EVENT_STATUS,
  lat: row.LAT || null,
  lon: row.LON || null,
  city: row.CITY || null,
  state: row.STATE || null,
  inspectiontime: row.INSPECTIONTIME || null,
  defects: row.DEFECTS || null,
  violation: row.VIOLATION || null,
  reason: row.REASON || null,
  odometer: row.ODOMETER,
  assetid: row.ASSETID,
  inspectionassetid: row.INSPECTION_ASSETID,
  timezone: row.TIMEZONE,
  forceoff: row.FORCE_OFF,
  driveodomedit: row.DRIVE_ODOM_EDIT,
  authority: row.AUTHORITY || null,
})
