/** For how many ms at most `loop` kept a timer waiting. */
export async function holdOf(loop: () => Promise<unknown>): Promise<number> {
  let [last, longest] = [performance.now(), 0]
  const tick = () => {
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
  }
  const ticking = setInterval(tick, 1)
  await loop()
  tick()
  clearInterval(ticking)
  return longest
}
