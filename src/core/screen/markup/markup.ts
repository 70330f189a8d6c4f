const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const HARMLESS = /&lt;(\/?(?:b|br|div|i|strong)) ?\/?&gt;|&amp;(#?\w+);/gi

/**
 * Text for a place that renders markup: line breaks, bold runs and character references work, everything else is shown
 * as it was written.
 */
export const harmlessMarkup = (text: string): string =>
  text
    .replace(/[&<>"]/g, (sign) => ESCAPED[sign])
    .replace(HARMLESS, (_, tag?: string, entity?: string) => (tag ? `<${tag}>` : `&${entity};`))
