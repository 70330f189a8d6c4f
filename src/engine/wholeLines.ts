const LONGEST_REST = 100_000

/** A device's text comes cut anywhere: `rest` is what still waits for its line end. */
export function wholeLines(rest: string, text: string, end: '\r\n' | '\r') {
  const lines = (rest + text).split(end)
  const unfinished = lines.pop()!
  return { lines: lines.filter((line) => line.trim() !== ''), rest: unfinished.slice(-LONGEST_REST) }
}
