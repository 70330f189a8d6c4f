import type { Duty } from '../../src/records/log/elogRow.ts'

/** From then on the log may show any of these duties. Without them nothing is known. */
type Entry = { from: number; duties?: Duty[] }

export type Diary = ReturnType<typeof newDiary>

/** What the driver did, kept apart from the app. */
export function newDiary() {
  let entries: Entry[] = []
  const dutiesAt = (time: number) => entries.findLast(({ from }) => from <= time)?.duties
  const before = (time: number) => entries.filter(({ from }) => from < time)

  return {
    dutiesAt,
    hasEntryAt: (time: number) => entries.some(({ from }) => from === time),
    write(from: number, duties: Duty[]): void {
      entries = [...before(from), { from, duties }]
    },
    /** Of a stretch in the past. */
    correct(from: number, until: number, duty: Duty): void {
      const later = entries.filter((entry) => entry.from > until)
      entries = [
        ...before(from),
        { from, duties: [duty] },
        { from: until, duties: dutiesAt(until) },
        ...later,
      ]
    },
  }
}
