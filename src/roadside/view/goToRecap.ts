import { notBuilt } from '../../core/notBuilt.ts'

/** Hands the phone to an officer: asks for a code that locks the view, and opens it. `refreshELog` runs when he is done. */
export async function goToRecap(
  _options: { logDate?: number; refreshELog?: () => void } = {},
): Promise<void> {
  notBuilt('goToRecap')
}
