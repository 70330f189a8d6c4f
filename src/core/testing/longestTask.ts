/**
 * The longest that the page was busy without a break while it ran. A browser tells only what took more than 50 ms: 0
 * stands for none. Over minutes it says more than a timer's delay, which other programs on the machine lengthen, too.
 */
export async function longestTask(loop: () => Promise<unknown>): Promise<number> {
  const tasks: PerformanceEntry[] = []
  const observer = new PerformanceObserver((seen) => tasks.push(...seen.getEntries()))
  observer.observe({ type: 'longtask' })
  await loop()
  // A task is told after its end.
  await new Promise((done) => setTimeout(done, 100))
  tasks.push(...observer.takeRecords())
  observer.disconnect()
  return Math.max(0, ...tasks.map(({ duration }) => duration))
}
