import { notBuilt } from '../core/notBuilt.ts'

export type LogPageOptions = {
  /** Today, if not given. */
  logDate?: number
  animation?: 'none'
  /** A pop-up that opens with the page. */
  openPopOver?: string
}

/** Opens the log over the home page. Resolves when it is open, or can't be. */
export async function goToElogEditPage(_options: LogPageOptions = {}): Promise<void> {
  notBuilt('goToElogEditPage')
}

/** Leads the driver through what a working day begins with. */
export async function startMyDay(): Promise<void> {
  notBuilt('startMyDay')
}
