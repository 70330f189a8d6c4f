import { test } from 'vitest'

/** Passes while it fails. With `WEEKS` set, whoever mends it sees what is wrong. */
export const stillBroken = process.env.WEEKS ? test : test.fails
