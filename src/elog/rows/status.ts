import { isConfigTrue } from '../../config/settings.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'

type Names = { short: string; plain: string; long: string }

const NAMES: Record<Duty, { us: Names; canadian: Names }> = {
  [OFF_DUTY]: both({ short: 'OFF', plain: 'Off Duty', long: 'Off Duty' }),
  [SLEEPER]: {
    us: { short: 'SLP', plain: 'Sleeping', long: 'Sleeping' },
    canadian: { short: 'SB', plain: 'Sleeper Berth', long: 'Sleeper Berth' },
  },
  [DRIVING]: {
    us: { short: 'DRV', plain: 'Driving', long: 'Driving' },
    canadian: { short: 'D', plain: 'Driving', long: 'Driving' },
  },
  [ON_DUTY]: {
    us: { short: 'ON', plain: 'On Duty', long: 'On Duty (Not Driving)' },
    canadian: { short: 'ON', plain: 'On Duty', long: 'On-duty Not Driving' },
  },
}

function both(names: Names) {
  return { us: names, canadian: names }
}

const isDuty = (status: number): status is Duty => status in NAMES

const nameOf = (status: number, length: keyof Names): string | undefined =>
  isDuty(status) ? NAMES[status][isConfigTrue('HOME_COUNTRY') ? 'canadian' : 'us'][length] : undefined

/** A duty's name, as the driver's home country has it. Undefined for a status that is no duty. */
export const getStatusStr = (status: number) => nameOf(status, 'short')
export const getStatusDesc = (status: number) => nameOf(status, 'plain')
export const getStatusDescLong = (status: number) => nameOf(status, 'long')
