// Since when the driver has been on his present duty. After a sign-in nobody knows that until his log has been read. Until then, the
// setting `CURRENT_DUTY_SINCE` holds one of these codes instead, which tells how his duty is found.
import { configNumber } from '../settings.ts'

const CODES = {
  /** The driver's duty is that of his log's last row. */
  'as logged': 0,
  /** The driver comes from another phone, which may go on telling his log. So his first duty here gets a row of its own. */
  'taken over': -1,
  /** The driver may come from another phone. */
  'in doubt': -2,
}

export type UnreadDuty = keyof typeof CODES

export const codeOf = (unread: UnreadDuty): number => CODES[unread]

/** Undefined after a sign-in, until the driver's log has been read. */
export function dutySince(): number | undefined {
  const since = configNumber('CURRENT_DUTY_SINCE')
  return since > 0 ? since : undefined
}

/** How the driver's duty is found, while `dutySince` doesn't know its begin. */
export const unreadDuty = (): UnreadDuty | undefined =>
  (Object.keys(CODES) as UnreadDuty[]).find((unread) => CODES[unread] === configNumber('CURRENT_DUTY_SINCE'))
