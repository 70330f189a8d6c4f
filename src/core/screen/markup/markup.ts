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

const shortened = (markup: string) => (markup.length > LONGEST ? `${markup.slice(0, LONGEST)} . . .` : markup)

const TAG = /<(?=\/?([a-z][^\s/>:]*)[\s/>])/gi

/** What `allowed` leaves of the markup. A tag for which `isWord` is true is shown as text. */
const cleaned = (markup: string, isWord: (tag: string) => boolean, allowed: typeof ALLOWED) =>
  DOMPurify.sanitize(
    markup.replace(TAG, (bracket, tag: string) => (isWord(tag) ? '&lt;' : bracket)),
    allowed,
  )!

/** True for `<Dallas>` and `<dale@carrier.example>`: these are no elements, but names. */
const isName = (tag: string) =>
  !/^\w+$/.test(tag) || document.createElement(tag) instanceof HTMLUnknownElement

/** A carrier's text with its formatting. */
export const richText = (markup: string): DocumentFragment => illustratedText(shortened(markup))

/** The same with pictures that the app has put into it: each is longer than any text. */
export const illustratedText = (markup: string): DocumentFragment => cleaned(markup, isName, ALLOWED)

/** The same text without formatting, in one line. */
export const plainText = (markup: string): string => {
  const words = richText(markup)
  // Without a blank, the last word of a paragraph would run into the first of the next.
  for (const block of words.querySelectorAll('br, p, div, li, tr, td, h1, h2, h3')) block.append(' ')
  return (words.textContent ?? '').replace(/\s+/g, ' ').trim()
}

/** The text of a question that the app asks. Names and texts that others have typed may stand in it. */
export const questionText = (markup: string): DocumentFragment =>
  cleaned(shortened(markup), (tag) => !QUESTION.includes(tag.toLowerCase()), {
    ...ALLOWED,
    ALLOWED_TAGS: QUESTION,
  })
