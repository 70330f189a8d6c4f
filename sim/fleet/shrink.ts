import { HAPPENINGS, runFleet } from './run.ts'

/** Leaves out all happenings that a fault of this kind doesn't need: first half of them at a time, in the end one by one. */
export async function shrink(seed: number, kind: string, first: number[]): Promise<number[]> {
  let leftOut = first
  for (let size = HAPPENINGS / 2; size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = HAPPENINGS; from > 0; from -= size) {
      const piece = Array.from({ length: Math.min(size, from) }, (_, index) => from - index)
      if (piece.every((number) => leftOut.includes(number))) continue
      const without = [...new Set([...leftOut, ...piece])].sort((one, other) => one - other)
      const { faults } = await runFleet(seed, without)
      if (faults.some((fault) => fault.kind === kind)) leftOut = without
    }
  }
  return leftOut
}
