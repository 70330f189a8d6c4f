import { withoutAccents } from '../../core/text/texts.ts'

/** The ELD file must be ASCII: its check values are calculated from the characters in it. */
export const plainText = (text: string): string => withoutAccents(text).replace(/[^ -~]/gu, ' ')

export const withoutCommas = (text: string) => text.replaceAll(',', ' ')
