// The patterns limit the length of a name: without that, a long text could take them very long.
const SECRET = 'pass(?:word|phrase)|(?:user|company|api|form)_?key|accesscode|unlock_?code|token|secret'
const NAME = String.raw`\b\w{0,30}(?:${SECRET})\w{0,30}\b`

// JSON inside JSON has backslashes before its quotes. A value without quotes may have blanks in it, so all up to the next separator is
// taken for the secret.
const QUOTED = String.raw`(?<quote>\\*["'])[^]*?(?:(?<!\\)\k<quote>|$)`
const UNQUOTED = String.raw`[^"&,;}\n]+`

const NAMED = new RegExp(`^${NAME}$`, 'i')
const WITH_VALUE = new RegExp(String.raw`(${NAME}\\*["']?\s*(?:=>|[:=])\s*)(?:${QUOTED}|${UNQUOTED})`, 'gi')

/** Whether a field or a setting of this name holds a password, a key, a code or a token. */
export const isSecret = (name: string) => NAMED.test(name)

/** Blots out each secret's value in a request, a reply, a link or a dump: `{"USERKEY":***,"FUNC":3}`. */
export const withoutSecrets = (text: string) => text.replace(WITH_VALUE, '$1***')
