// Lengths are limited so that a long text takes no longer than its length.
const SECRET = 'pass(?:word|phrase)|(?:user|company|api|form)_?key|accesscode|unlock_?code|token|secret'
const NAME = String.raw`\b\w{0,30}(?:${SECRET})\w{0,30}\b`

// JSON inside JSON has backslashes before its quotes. Without quotes a value may hold blanks: what follows goes too.
const QUOTED = String.raw`(?<quote>\\*["'])[^]*?(?:(?<!\\)\k<quote>|$)`
const UNQUOTED = String.raw`[^"&,;}\n]+`

const NAMED = new RegExp(`^${NAME}$`, 'i')
const WITH_VALUE = new RegExp(String.raw`(${NAME}\\*["']?\s*(?:=>|[:=])\s*)(?:${QUOTED}|${UNQUOTED})`, 'gi')

/** Whether a field or a setting of this name holds a password, a key, a code or a token. */
export const isSecret = (name: string) => NAMED.test(name)

/** The text of a request, a reply, a link or a dump without the values of its secrets. */
export const withoutSecrets = (text: string) => text.replace(WITH_VALUE, '$1***')
