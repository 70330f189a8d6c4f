import { text } from '../i18n/text.ts'

/** A violation's text in the driver's language. The log keeps the English one. */
export function violationText(desc: string): string {
  const [, hours, rule, when] = /^(\d*)(.*?) at (.*)$/.exec(desc) ?? []
  if (!when) return desc
  return text('{0} at {1}', text(hours ? `{0}${rule}` : rule, hours), when)
}
