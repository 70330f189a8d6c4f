const LONGEST_REST = 100_000

/** Splits a device's text, which may be cut anywhere, into lines. `rest`: the unfinished last line, to be given with the next text. */
export function wholeLines(rest: string, text: string, end: '\r\n' | '\r') {
  const lines = (rest + text).split(end)
  const unfinished = lines.pop()!
  return { lines: lines.filter((line) => line.trim() !== ''), rest: unfinished.slice(-LONGEST_REST) }
}
