/** Runs what it is given one after the other, in the order in which it came. */
export function turns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Value>(run: () => Promise<Value>): Promise<Value> => {
    const result = last.then(run)
    last = result.catch(() => undefined)
    return result
  }
}
