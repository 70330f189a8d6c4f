import type { Wish } from './cabin.ts'
import { tell } from './steps.ts'

/** The text of a fault without its times. Faults with the same text are of one kind. */
const kindOf = (fault: string) => fault.replace(/^\d[^A-Za-z]*( ?[AP]M\S*)*/g, '').replace(/[\d:/]+/g, '')

/** Leaves out all steps that the fault doesn't need: first half of them at a time, in the end one by one. */
export async function shrink(wish: Wish, steps: string[], fault: string): Promise<string[]> {
  const kind = kindOf(fault)
  let least = steps
  for (let size = Math.ceil(steps.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = least.length - size; from > -size; from -= size) {
      const without = least.filter((_, place) => place < from || place >= from + size)
      const { faults } = await tell(wish, without)
      if (faults.some((other) => kindOf(other) === kind)) least = without
    }
  }
  return least
}
