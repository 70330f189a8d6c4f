import { isAlphaNumeric } from '../core/text/texts.ts'
import { VIN_LENGTH } from '../core/text/validation.ts'

/** The text that a device gives for a VIN; empty unless it has the form of one. */
export const asVin = (text: string) => (text.length === VIN_LENGTH && isAlphaNumeric(text) ? text : '')
