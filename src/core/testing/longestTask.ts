/**
 * For how many ms at most `loop` kept the page busy without a break. A browser reports only tasks of more than 50 ms: 0 means that there
 * was none. In a run of minutes this is surer than `holdOf`, which other programs on the machine lengthen, too.
 */
export async function longestTask(loop: () => Promise<unknown>): Promise<number> {
  const tasks: PerformanceEntry[] = []
  const observer = new PerformanceObserver((seen) => tasks.push(...seen.getEntries()))
  observer.observe({ type: 'longtask' })
  await loop()
  // The browser reports a task some time after its end.
  await new Promise((done) => setTimeout(done, 100))
  tasks.push(...observer.takeRecords())
  observer.disconnect()
  return Math.max(0, ...tasks.map(({ duration }) => duration))
}
