export type Random = ReturnType<typeof randomFrom>

const MODULUS = 2 ** 31 - 1

/** Numbers that look random and come again with the same seed. */
export function randomFrom(seed: number) {
  // Without this, the numbers of two neighbouring seeds would begin alike.
  let state = (seed * 7919 + 13) % MODULUS

  function below(limit: number): number {
    state = (state * 48271) % MODULUS
    return state % limit
  }
  return {
    below,
    chance: (percent: number) => below(100) < percent,
    oneOf: <Choice>(choices: readonly Choice[]) => choices[below(choices.length)],
  }
}
