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

const MOST_TAGS = 2000

/** A browser takes the square of the tags that are left open to read a text, and everything else waits for it. */
export function cutMarkup(markup: string): string {
  let tag = -1
  for (let left = MOST_TAGS; left >= 0; left--) {
    tag = markup.indexOf('<', tag + 1)
    if (tag < 0) return markup
  }
  return `${markup.slice(0, tag)} . . .`
}
