const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const HARMLESS = /&lt;(\/?(?:b|br|div|i|strong)) ?\/?&gt;|&amp;(nbsp|amp);/gi

/** Text for a place that renders markup: line breaks and bold runs work, everything else is shown as it was written. */
export const harmlessMarkup = (text: string): string =>
  text
    .replace(/[&<>"]/g, (sign) => ESCAPED[sign])
    .replace(HARMLESS, (_, tag?: string, entity?: string) => (tag ? `<${tag}>` : `&${entity};`))
