/*
 * Opens the panel for e-mailing the shown day and handles its send button. Panel and sender share
 * one reactive draft: the panel is given it, and sendEmail writes the reason for a refusal back
 * into it.
 */
import { reactive } from 'vue'
import { configText } from '../../config/settings.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { refusalOf, saveEmailToQueue } from '../../roadside/send/emailLog.ts'
import { hasNetworkToSend } from '../../roadside/send/uploadRequest.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { closePanel, showPanel } from '../panels.ts'
import SendLog from './SendLog.vue'

type Draft = { emailAddress: string; comment: string; refusal: string }

/** Opens the panel of the log page that e-mails the shown day. */
export async function sendElog(): Promise<void> {
  if (mustWait()) return
  // Started without waiting, so the panel opens at once.
  void uploadELD('sendElog')
  // The stored request tells where the phone is.
  void getBackgroundPoint()
  const draft = reactive({ emailAddress: configText('LAST_ELD_EMAIL'), comment: '', refusal: '' })
  await showPanel({ view: SendLog, props: { draft, send: () => sendEmail(draft) } })
}

async function sendEmail(draft: Draft): Promise<void> {
  const { emailAddress: address, comment } = draft
  // Set anew at each attempt, so an address put right clears the old refusal.
  draft.refusal = refusalOf(address)
  if (draft.refusal || !(await hasNetworkToSend())) return
  // The day is read when sending, not when the panel opens. With any outcome but "queued" the
  // panel stays open and the draft is kept.
  if ((await saveEmailToQueue({ day: currentLogDate(), address, copy: false, comment })) === 'queued')
    await closePanel()
}
