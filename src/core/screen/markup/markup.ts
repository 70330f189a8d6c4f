import DOMPurify, { type Config } from 'dompurify'

/** What is left of a carrier's markup: nothing that runs, and nothing that could pass for a part of the app. */
const ALLOWED = {
  ALLOWED_TAGS:
    'a b big blockquote br center div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre small span strike strong sub sup table tbody td tfoot th thead tr u ul'.split(
      ' ',
    ),
  ALLOWED_ATTR: ['href', 'target', 'src', 'alt', 'colspan', 'rowspan'],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  ALLOWED_URI_REGEXP: /^(https?|tel|mailto):/i,
  RETURN_DOM_FRAGMENT: true as const,
} satisfies Config

/** The only tags that count in a question of the app. Any other may stand in a name that somebody has typed, and is shown as text. */
const QUESTION = ['b', 'br', 'div', 'i', 'strong']

/** In characters. With more in one word or tag, a browser is busy for seconds. */
const LONGEST = 50_000
/** How many tags in the text and elements on the page there may be, together. */
const MOST = 4000
/** The limit for the number of elements times the length of the longest tag: each element may get a copy of that tag's attributes. */
const MOST_ATTRIBUTES = 200_000

/**
 * The elements that a browser makes of a markup, built on a separate page where nothing runs. A browser repeats every unclosed tag in each
 * later paragraph, so a short text could become a huge page: it is cut before it does. A tag for which `isWord` is true is shown as text.
 */
export function unfolded(markup: string, isWord = isName): HTMLElement {
  const page = document.implementation.createHTMLDocument()
  const elements = page.getElementsByTagName('*')
  page.open()
  page.write('<!doctype html><body>')
  let longestTag = 0
  const text = markup.length > LONGEST ? `${markup.slice(0, LONGEST)} . . .` : markup
  for (const [tags, piece] of text.split(/(?=<)/).entries()) {
    const isFull = tags + elements.length > MOST || elements.length * longestTag > MOST_ATTRIBUTES
    const tag = TAG.exec(piece)?.[1]
    page.write(isFull ? ' . . .' : tag && isWord(tag) ? piece.replace('<', '&lt;') : piece)
    if (isFull) break
    // A browser never repeats an image, so its address may be long.
    if (/^<(?!img\b)/i.test(piece)) longestTag = Math.max(longestTag, piece.lastIndexOf('>'))
  }
  page.close()
  return page.body
}

const TAG = /^<\/?([a-z][^\s/>:]*)(?=[\s/>])/i

/** True for `<Dallas>` and `<dale@carrier.example>`: these are no elements, but names. */
const isName = (tag: string) =>
  !/^\w+$/.test(tag) || document.createElement(tag) instanceof HTMLUnknownElement

/** A carrier's text with its formatting. */
export const richText = (markup: string): DocumentFragment => DOMPurify.sanitize(unfolded(markup), ALLOWED)!

/** The same text without formatting, in one line. */
export const plainText = (markup: string): string => {
  const words = richText(markup)
  // Without a blank, the last word of a paragraph would run into the first of the next.
  for (const block of words.querySelectorAll('br, p, div, li, tr, td, h1, h2, h3')) block.append(' ')
  return (words.textContent ?? '').replace(/\s+/g, ' ').trim()
}

/** The text of a question that the app asks. Names and texts that others have typed may stand in it. */
export const questionText = (markup: string): DocumentFragment =>
  DOMPurify.sanitize(
    unfolded(markup, (tag) => !QUESTION.includes(tag.toLowerCase())),
    { ...ALLOWED, ALLOWED_TAGS: QUESTION },
  )!
