import type { Duty } from '../../src/records/log/elogRow.ts'

/** From this time on, the log may show any of these duties. Undefined: anything. */
type Entry = { from: number; duties?: Duty[] }

export type Diary = ReturnType<typeof newDiary>

/** What the driver really did, kept apart from the app. */
export function newDiary() {
  let entries: Entry[] = []
  const dutiesAt = (time: number) => entries.findLast(({ from }) => from <= time)?.duties
  const before = (time: number) => entries.filter(({ from }) => from < time)

  /** Changes the duties of a stretch in the past. `change` gets those of each part of it. */
  function amend(from: number, until: number, change: (duties?: Duty[]) => Duty[] | undefined): void {
    const within = entries.filter((entry) => from < entry.from && entry.from < until)
    entries = [
      ...before(from),
      ...[{ from, duties: dutiesAt(from) }, ...within].map((entry) => ({
        from: entry.from,
        duties: change(entry.duties),
      })),
      { from: until, duties: dutiesAt(until) },
      ...entries.filter((entry) => entry.from > until),
    ]
  }

  return {
    dutiesAt,
    hasEntryAt: (time: number) => entries.some(({ from }) => from === time),
    write(from: number, duties: Duty[]): void {
      entries = [...before(from), { from, duties }]
    },
    amend,
    /** In this stretch of the past, the driver did just this. */
    correct: (from: number, until: number, duty: Duty) => amend(from, until, () => [duty]),
  }
}
