/*
 * Shows and changes two settings that are picked from a list. Both pickers run through `pick`,
 * which hands the chosen number to `storeOption`, and the two getters put the stored number into
 * words.
 */
import { configNumber } from '../../../config/settings.ts'
import { text } from '../../../i18n/text.ts'
import { phone } from '../../../platform/phone.ts'
import { storeOption } from './options.ts'

const MINUTES = ['5', '10', '15', '20', '25', '30']
const ALL_DAYS = '0'
/**
 * Zero already means 'All' for this setting, so 'Off' takes the first number after the 14 days on
 * offer.
 */
const NO_DAY = '15'
const DAYS = Array.from({ length: 14 }, (_, index) => String(index + 1))

const asChoice = (value: string) => ({ text: value, value })

export function getReturnToCurrentDay(): string {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  return minutes > 0 ? text('{0} Minutes', minutes) : text('Off')
}

/**
 * A stored 0 gives 'All', 15 gives 'Off' and 7 gives '7 Days Back'.
 */
export function getDaysBackCertify(): string {
  const days = String(configNumber('DAYS_CERT_REQ'))
  if (days === ALL_DAYS) return text('All')
  return days === NO_DAY ? text('Off') : text('{0} Days Back', days)
}

export const selectReturnToCurrentDay = () =>
  pick('RETURN_TO_CURRENT_DAY_WAIT', 'Choose number of Minutes', [
    { text: text('Off'), value: '0' },
    ...MINUTES.map(asChoice),
  ])

export const selectDaysBackCertify = () =>
  pick('DAYS_CERT_REQ', 'Choose number of Days Back', [
    { text: text('Off'), value: NO_DAY },
    { text: text('All'), value: ALL_DAYS },
    ...DAYS.map(asChoice),
  ])

async function pick(
  setting: 'RETURN_TO_CURRENT_DAY_WAIT' | 'DAYS_CERT_REQ',
  title: string,
  items: { text: string; value: string }[],
): Promise<void> {
  // The dialog's values are texts, so the stored number is turned into one to match an item.
  const preset = String(configNumber(setting))
  const picked = await phone.dialogs.pick({ title, items, preset }).answer
  if (picked !== 'cancelled') storeOption(setting, Number(picked))
}
