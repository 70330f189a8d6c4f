import { notBuilt } from '../../core/notBuilt.ts'

/** Opens the panel of the log page that e-mails the shown day. */
export async function sendElog(): Promise<void> {
  notBuilt('flipSendElog')
}
