/*
 * Hands the banner's one text to `addTexts` under its key.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({ 'banner.ofCarrier': 'From your carrier' })
