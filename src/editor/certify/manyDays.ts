import { notBuilt } from '../../core/notBuilt.ts'

/** The page on which the driver certifies several days at once. */
export async function certifyMultipleLogs(): Promise<void> {
  notBuilt('certifyMultipleLogs')
}
