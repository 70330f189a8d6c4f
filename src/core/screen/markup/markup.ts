import DOMPurify, { type Config } from 'dompurify'

/** Form, and ways to a place, a person or a page; nothing that runs, or that looks like the app itself. */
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

/** Its words in bold and in lines. All else stands as it was written: it may come from anybody. */
const QUESTION = ['b', 'br', 'div', 'i', 'strong']

/** In characters. Beyond that a browser takes seconds for a word, or for a tag with its attributes. */
const LONGEST = 50_000
/** Of tags in the text and elements on the page together. */
const MOST = 4000
/** Of elements times the longest tag, whose attributes each of them may bear. */
const MOST_ATTRIBUTES = 200_000

/**
 * What a browser makes of a markup, on a page of its own where nothing runs. Each paragraph opens all tags anew that were
 * left open before it, so a short text may unfold to any size: it is cut where that happens.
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
    // An image is never opened anew, and its address may be long.
    if (/^<(?!img\b)/i.test(piece)) longestTag = Math.max(longestTag, piece.lastIndexOf('>'))
  }
  page.close()
  return page.body
}

const TAG = /^<\/?([a-z][^\s/>:]*)(?=[\s/>])/i

/** `<Dallas>` and `<dale@carrier.example>` are no elements, and are shown as they were written. */
const isName = (tag: string) =>
  !/^\w+$/.test(tag) || document.createElement(tag) instanceof HTMLUnknownElement

/** What a carrier wrote, with its form. */
export const richText = (markup: string): DocumentFragment => DOMPurify.sanitize(unfolded(markup), ALLOWED)!

/** Its words alone, in one line. */
export const plainText = (markup: string): string => {
  const words = richText(markup)
  // Else the words of two paragraphs would run into one.
  for (const block of words.querySelectorAll('br, p, div, li, tr, td, h1, h2, h3')) block.append(' ')
  return (words.textContent ?? '').replace(/\s+/g, ' ').trim()
}

/** A question of the app's, in which names and texts of others may stand. */
export const questionText = (markup: string): DocumentFragment =>
  DOMPurify.sanitize(
    unfolded(markup, (tag) => !QUESTION.includes(tag.toLowerCase())),
    { ...ALLOWED, ALLOWED_TAGS: QUESTION },
  )!
