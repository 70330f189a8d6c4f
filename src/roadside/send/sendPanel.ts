import { notBuilt } from '../../core/notBuilt.ts'

/** As the view opens on a day: how its log is sent unless the officer chooses otherwise. */
export function setSendDefaults(_shownDay: number): void {
  notBuilt('setElogFileTime')
}

/** The tap that opens the panel: whether it may open. */
export function sendElog(): boolean {
  notBuilt('sendElog')
  return false
}
