import { showMessage } from '../../core/screen/prompts/messages.ts'

/** Tells the driver when the day would end before it began. 0 is not known yet. */
export async function isBackwards(start: number, end: number): Promise<boolean> {
  if (end <= 0 || start <= end) return false
  const message = 'You cannot have an ending odometer less than starting odometer'
  await showMessage(message, 'BAD ODOMETER', 'Ok')
  return true
}
