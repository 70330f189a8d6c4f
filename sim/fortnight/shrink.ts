import { type Fortnight, tell } from './fortnight.ts'

/** The text of a fault without its details, times and numbers. Faults with the same text are of one kind. */
const kindOf = (fault: string) => fault.split(': ')[0].replace(/[\d:/,.]+/g, '')

type Step = { name: string; step: string; day: number }

const BEGINS_DAY = /^\d+:\d\d/

function stepsOf(lives: Fortnight['lives']): Step[] {
  return Object.entries(lives).flatMap(([name, steps]) => {
    let day = 0
    return steps.split('; ').map((step) => ({ name, step, day: BEGINS_DAY.test(step) ? ++day : day }))
  })
}

const livesOf = (steps: Step[]): Fortnight['lives'] =>
  Object.fromEntries(
    [...new Set(steps.map(({ name }) => name))].map((name) => [
      name,
      steps
        .filter((one) => one.name === name)
        .map(({ step }) => step)
        .join('; '),
    ]),
  )

/** Who doesn't come to his truck any more shows other faults. */
const BRINGS_HIM = /^(gets|takes|signs in|drives to the yard)/

/** Leaves out all that the fault doesn't need: a driver, whole days, then half of the steps at a time, in the end one by one. */
export async function shrink({ lives, ...carrier }: Fortnight, fault: string): Promise<Fortnight> {
  const kind = kindOf(fault)
  let least = stepsOf(lives)

  async function doWithout(isLeftOut: (step: Step, place: number) => boolean): Promise<void> {
    const rest = least.filter((step, place) => !isLeftOut(step, place))
    if (rest.length === least.length || rest.length === 0) return
    // What can't be lived any more doesn't show the fault.
    const { faults } = await tell({ ...carrier, lives: livesOf(rest) }).catch(() => ({ faults: [] }))
    if (faults.some((other) => kindOf(other) === kind)) least = rest
  }

  for (const name of Object.keys(lives)) await doWithout((step) => step.name === name)
  for (let day = 14; day > 0; day--) await doWithout((step) => step.day === day)
  for (let size = Math.ceil(least.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2))
    for (let from = least.length - size; from > -size; from -= size)
      await doWithout(({ step }, place) => place >= from && place < from + size && !BRINGS_HIM.test(step))
  return { ...carrier, lives: livesOf(least) }
}
