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

/** Of tags in the text and elements on the page together. */
const MOST = 4000

/**
 * What a browser makes of a markup, on a page of its own where nothing runs. Each paragraph opens all tags anew that were
 * left open before it, so a short text may unfold to any size: it is cut where that happens.
 */
export function unfolded(markup: string): HTMLElement {
  const page = document.implementation.createHTMLDocument()
  const elements = page.getElementsByTagName('*')
  page.open()
  page.write('<!doctype html><body>')
  for (const [tags, piece] of markup.split(/(?=<)/).entries()) {
    const isFull = tags + elements.length > MOST
    page.write(isFull ? ' . . .' : isName(piece) ? piece.replace('<', '&lt;') : piece)
    if (isFull) break
  }
  page.close()
  return page.body
}

const TAG = /^<\/?([a-z][^\s/>:]*)(?=[\s/>])/i

/** `<Dallas>` and `<dale@carrier.example>` are no elements, and are shown as they were written. */
function isName(piece: string): boolean {
  const name = TAG.exec(piece)?.[1]
  if (!name) return false
  return !/^\w+$/.test(name) || document.createElement(name) instanceof HTMLUnknownElement
}

/** The one way to show what may hold markup. */
export const richText = (markup: string): DocumentFragment => DOMPurify.sanitize(unfolded(markup), ALLOWED)!
