import { SECOND } from '../../src/core/text/units.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { DUTY_NAMES, note, type Week } from './week.ts'

/** Those that a driver chooses himself: his truck tells that he drives. */
export const DUTIES = [OFF_DUTY, SLEEPER, ON_DUTY] as const
const TROUBLES = ['down', 'loses replies', 'slow', 'breaks', 'wi-fi login', 'refuses'] as const

export function choose(week: Week, duty: Duty): void {
  note(week, `chooses ${DUTY_NAMES[duty]}`)
  week.duty = duty
  void week.app.setCurrentDuty(duty)
}

export function doom(week: Week): void {
  const transactions = 1 + week.random.below(80)
  note(week, `will be killed after ${transactions} transactions`)
  week.app.life.endsAfter(transactions, week.random.oneOf(['stored', 'lost']))
}

export function serverTrouble(week: Week): void {
  const { random, carrier } = week
  const kind = random.oneOf(TROUBLES)
  note(week, `server: ${kind}`)
  carrier.suffer({ kind, times: 1 + random.below(30), ms: random.below(90 * SECOND) })
}

export function networkChange(week: Week): void {
  const kind = week.random.oneOf(['none', '4g'] as const)
  note(week, `network: ${kind}`)
  week.app.phone.network.switchTo(kind)
}
