import DOMPurify from 'dompurify'
import { cutMarkup } from './markup.ts'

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
}

/** The one sanitiser for what a carrier writes as markup. */
export const sanitized = (markup: string): string => DOMPurify.sanitize(cutMarkup(markup), ALLOWED)
