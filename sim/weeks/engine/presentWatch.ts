import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { type Duty, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { isDuty } from '../audit.ts'
import { DUTY_NAMES, note, timeText } from '../week.ts'
import type { EngineWeek } from './truckDiary.ts'

const LONGEST_DIFFERENCE = MINUTE + 10 * SECOND

export type PresentWatch = ReturnType<typeof presentWatch>

/** While it is on, compares the duty on the screen with the log's and the carrier's, every ten seconds. */
export function presentWatch(week: EngineWeek) {
  const { truck } = week.cab
  const watch = { isOn: false, faults: [] as string[], fault, expects }
  let differsSince: number | undefined

  // The truck's clock goes on when the app is killed.
  truck.secondPassed.on(() => {
    const isLive = watch.isOn && truck.now() === Date.now() && !week.app.life.isDead()
    if (!isLive) differsSince = undefined
    else if (Math.floor(Date.now() / SECOND) % 10 === 0) void compare()
  })

  async function compare(): Promise<void> {
    const { currentDuty } = week.app.duty
    const log = (await week.app.readDay(todayMidnight())).filter(isDuty).at(-1)?.status
    const atCarrier = lastAtCarrier(week)
    if (log === currentDuty && atCarrier === currentDuty) differsSince = undefined
    else differsSince ??= Date.now()
    if (!differsSince || Date.now() - differsSince <= LONGEST_DIFFERENCE) return
    fault(`The screen has ${currentDuty}, the log ${log}, the carrier ${atCarrier}`)
    differsSince = Infinity
  }

  function fault(what: string): void {
    watch.faults.push(`${timeText(Date.now())} ${what}`)
    note(week, `FAULT ${what}`)
  }

  function expects(duty: Duty): void {
    const { currentDuty } = week.app.duty
    if (currentDuty !== duty) fault(`The screen shows ${DUTY_NAMES[currentDuty]}, not ${DUTY_NAMES[duty]}`)
  }

  return watch
}

/**
 * The carrier's last duty of the driver. It may be yesterday's, as a new day reaches the carrier later. Rows in the future come from a
 * clock that ran ahead.
 */
const lastAtCarrier = ({ carrier, driver }: EngineWeek) =>
  carrier.holdings.logs[driver.id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS <= ON_DUTY && STARTTIME <= Date.now())
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
    .at(-1)?.DUTYSTATUS
