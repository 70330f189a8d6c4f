/** The longest that a timer had to wait while it ran. */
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
