import { restoreGPSFilesFromCloud } from '../../backup/positions/dayFiles.ts'
import { build } from '../../core/build.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { restoreGPSFromServer } from '../../upload/positionDownload.ts'

/** Completes the day files of the last 15 days. An agriculture driver may also fetch all older positions: his exemptions are judged by them. */
export async function restorePositions(): Promise<void> {
  void restoreGPSFilesFromCloud()
  if (!build.agriculture) return
  await wait(5 * SECOND)
  const { button } = await raisePrompt({
    title: 'Restore GPS from Cloud',
    msg: "If you are using a new device tap the button labeled 'Restore GPS from Cloud'. Otherwise your exemptions may not calculate correctly. This may take a while",
    buttons: ['Restore GPS from Cloud', 'Not Now'],
  }).answer
  if (button !== 1) return
  await restoreGPSFromServer()
  await saveEldEdits(`Restore GPS from Cloud at ${formatDate(Date.now(), 'MM/DD/YYYY')}`, {
    type: AUDIT_NOTE,
  })
}
