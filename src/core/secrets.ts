const NAME = String.raw`\w*(?:pass(?:word|phrase)|(?:user|company|api)_?key|accesscode|unlock_?code|token|secret)\w*`
const NAMED = new RegExp(`^${NAME}$`, 'i')
const VALUE = String.raw`"(?:[^"\\]|\\.)*"|[^\s"&,;}]+`
const WITH_VALUE = new RegExp(String.raw`(${NAME}["']?\s*(?:=>|[:=])\s*)(?:${VALUE})`, 'gi')

/** Whether a field or a setting of this name holds a password, a key, a code or a token. */
export const isSecret = (name: string) => NAMED.test(name)

/** The text of a request, a reply, a link or a dump without the values of its secrets. */
export const withoutSecrets = (text: string) => text.replace(WITH_VALUE, '$1***')
