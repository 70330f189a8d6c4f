import { notBuilt } from '../../core/notBuilt.ts'

/** The office wants the driver out: `kind` is what its order said. */
export type ForcedLogOut = { kind: number }

/** Sends what the phone holds, and leaves it clean for the next driver. Resolves when it has given up, or never. */
export async function logOut(_forced?: ForcedLogOut): Promise<void> {
  notBuilt('logOut')
}
