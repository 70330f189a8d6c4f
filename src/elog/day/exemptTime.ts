import { getCountry } from '../../places/outlines.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import { CLAIMED_BY_HAND, DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { hasNote, SHORT_HAUL_16 } from '../rows/notes.ts'

export type Exemptions = {
  agriculture: boolean
  /** Only in a build for short-haul carriers. `staysInside`: the driver stayed within the radius that he claims for the day. */
  shortHaul?: { staysInside: boolean; claimsByHand: boolean }
}

/** Within the short-haul radius a log knows only on and off duty. */
const SHORT_HAUL_DUTIES: Record<Duty, Duty> = {
  [OFF_DUTY]: OFF_DUTY,
  [SLEEPER]: OFF_DUTY,
  [DRIVING]: ON_DUTY,
  [ON_DUTY]: ON_DUTY,
}

/** Marks the duties under an exemption. `exemptStatus` is the duty that an officer is shown instead. */
export function withExemptions(items: LogItem[], exemptions: Exemptions): LogItem[] {
  const { agriculture, shortHaul } = exemptions
  // One such duty ends the short-haul exemption of the whole day. `exemptStatus` stays all the same.
  const keepsHours = items.some(
    (item) => isInCanada(item) || item.waitTime || hasNote(item.reason, SHORT_HAUL_16),
  )
  return items.map((item) => {
    const isNear =
      shortHaul?.staysInside || (shortHaul?.claimsByHand && item.mile100ManualExemption === CLAIMED_BY_HAND)
    if (isNear) return { ...item, exemptStatus: SHORT_HAUL_DUTIES[item.status], short100Exempt: !keepsHours }
    const isFarming = agriculture && !shortHaul && isAgExemptTime(item)
    return isFarming ? { ...item, exemptStatus: OFF_DUTY, agExempt: true } : item
  })
}

type Claimed = Pick<LogItem, 'reason' | 'manualExemption' | 'lat' | 'lon'>

/** The exemptions are of US law, so none counts for a duty that began in Canada, whichever country's rules the driver has chosen. */
const isInCanada = ({ lat, lon }: Pick<LogItem, 'lat' | 'lon'>) =>
  getCountry(Number(lat), Number(lon)) === 'CA'

export const isAgExemptTime = ({ reason, manualExemption, ...place }: Claimed) =>
  (reason.includes('Agriculture Exemption') || manualExemption !== '') && !isInCanada(place)
