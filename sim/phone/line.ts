export type Line = { say(content: string | Uint8Array): void; hangUp(): void; isOpen(): boolean }

/** A device at the far end of a line of whatever kind. It is called for each new line, and returns what hears the phone. */
export type FarEnd = (line: Line) => (heard: Uint8Array) => void

const utf8 = new TextEncoder()
export const toBytes = (content: string | Uint8Array) =>
  typeof content === 'string' ? utf8.encode(content) : content

/** A far end for tests: it keeps what it has heard, and says only what the test has it say. */
export function scriptedFarEnd() {
  let line: Line | undefined
  const heard: string[] = []
  const farEnd: FarEnd = (opened) => {
    line = opened
    return (bytes) => heard.push(new TextDecoder().decode(bytes))
  }
  return {
    farEnd,
    heard,
    say: (content: string | Uint8Array) => line?.say(content),
    hangUp: () => line?.hangUp(),
  }
}
