import { notBuilt } from '../../core/notBuilt.ts'

/** Gives the stops of a log day their times anew from the position track. `send`: the carrier gets them, too. */
export async function reprocessFullRoute(_day: number, _options: { send?: boolean } = {}): Promise<void> {
  notBuilt('reprocessFullRoute')
}
