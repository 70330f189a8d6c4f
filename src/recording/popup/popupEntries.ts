import { isThereARestBreak } from '../../config/facts/appFacts.ts'
import { getCurrentCountry, getOilWaitTimeException } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { US_RULES } from '../../core/cycles.ts'
import { getStatusDescLong, getStatusStr } from '../../elog/rows/status.ts'
import { text } from '../../i18n/text.ts'
import { AS_BREAK, AS_WAITING } from '../../records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import type { PopupChoice } from './dutyPopup.ts'

export type PopupEntry = { short: string; name: string; law?: string; choice: PopupChoice }

const DUTIES: Duty[] = [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY]

/** The pop-up's buttons: the four duties, and the special ones of the carrier's trade. */
export function popupEntries(): PopupEntry[] {
  const duties: PopupEntry[] = DUTIES.map((status) => ({
    short: getStatusStr(status) ?? '',
    name: text(getStatusDescLong(status) ?? ''),
    // In the lite edition, Off Duty may be the 30-minute break. `saveCurrentDuty` asks the driver.
    choice: { status, takesBreak: build.liteVer === 1 && status === OFF_DUTY },
  }))
  const waiting: PopupEntry = {
    short: 'Wait',
    name: text('Wait Time'),
    choice: { status: OFF_DUTY, countsAs: AS_WAITING },
  }
  const rest: PopupEntry = {
    short: 'Rest',
    name: text('Rest On Duty'),
    choice: { status: ON_DUTY, countsAs: AS_BREAK },
  }
  const oilField = text('For vehicles only used in oil and gas field operations 395.1(d)(2)')
  return [
    ...duties,
    ...(build.ogm && getOilWaitTimeException() ? [{ ...waiting, law: oilField }] : []),
    ...(build.ogm ? [{ ...rest, law: text('For Fuel Haulers 395.3(a)(3)(ii)') }] : []),
    ...(build.construction ? [{ ...rest, law: text('For Ready-Mixed Haulers') }] : []),
  ]
}

export const offersBreak = () => !build.liteVer && !isThereARestBreak() && getCurrentCountry() === US_RULES
