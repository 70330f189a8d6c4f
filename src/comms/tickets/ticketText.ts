import { badLang, validateMyPhoneNumber } from '../../core/text/validation.ts'

/** Without white space around it, and with single spaces inside. */
export const cleanDetails = (text: string) => text.trim().replace(/ {2,}/g, ' ')

const SHORTEST = 30
/** As much of a text as its telephone number takes: that tells nothing about the trouble. */
const NUMBER_LENGTH = 14
const CONTACT_DIGITS = 10

export type Fault = 'too short' | 'bad language' | 'no contact'

/** What keeps the support from helping. `details` are cleaned. */
export function faultOf(details: string, contact: string): Fault | undefined {
  const told = details.length - (validateMyPhoneNumber(details) ? NUMBER_LENGTH : 0)
  if (told < SHORTEST) return 'too short'
  if (badLang(details)) return 'bad language'
  return contact.replace(/[^0-9]/g, '').length < CONTACT_DIGITS ? 'no contact' : undefined
}

export const notesOf = (details: string, contact: string) => `Driver Contact: ${contact}  \n${details}`
