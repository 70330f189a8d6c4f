import { badLang, validateMyPhoneNumber } from '../../core/text/validation.ts'

export const cleanDetails = (text: string) => text.trim().replace(/ {2,}/g, ' ')

const SHORTEST = 30
/** Characters of a phone number in the details. They describe no problem, so they don't count towards `SHORTEST`. */
const NUMBER_LENGTH = 14
const CONTACT_DIGITS = 10

export type Fault = 'too short' | 'bad language' | 'no contact'

/** Why the support couldn't help with this ticket. `details`: cleaned. */
export function faultOf(details: string, contact: string): Fault | undefined {
  const length = details.length - (validateMyPhoneNumber(details) ? NUMBER_LENGTH : 0)
  if (length < SHORTEST) return 'too short'
  if (badLang(details)) return 'bad language'
  return contact.replace(/[^0-9]/g, '').length < CONTACT_DIGITS ? 'no contact' : undefined
}

export const notesOf = (details: string, contact: string) => `Driver Contact: ${contact}  \n${details}`
