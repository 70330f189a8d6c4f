import { type Fortnight, tell } from './fortnight.ts'

/** The text of a fault without its times and numbers. Faults with the same text are of one kind. */
const kindOf = (fault: string) => fault.replace(/[\d:/,.]+/g, '')

type Step = [name: string, step: string]

const livesOf = (steps: Step[]): Fortnight['lives'] =>
  Object.fromEntries(
    [...new Set(steps.map(([name]) => name))].map((name) => [
      name,
      steps.filter(([other]) => other === name).map(([, step]) => step),
    ]),
  )

/** Leaves out all that the fault doesn't need: first half of the steps at a time, in the end one by one. */
export async function shrink({ make, lives }: Fortnight, fault: string): Promise<Fortnight> {
  const kind = kindOf(fault)
  let least = Object.entries(lives).flatMap(([name, steps]) => steps.map((step): Step => [name, step]))
  for (let size = Math.ceil(least.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = least.length - size; from > -size; from -= size) {
      const without = least.filter((_, place) => place < from || place >= from + size)
      const { faults } = await tell({ make, lives: livesOf(without) })
      if (faults.some((other) => kindOf(other) === kind)) least = without
    }
  }
  return { make, lives: livesOf(least) }
}
