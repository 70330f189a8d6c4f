import { withoutAccents } from '../../core/text/texts.ts'

/** The ELD file is ASCII, and its check values are made of what stands in it. */
export const plainText = (text: string): string => withoutAccents(text).replace(/[^ -~]/gu, ' ')

export const withoutCommas = (text: string) => text.replaceAll(',', ' ')
