import { restoreGPSFilesFromCloud } from '../../backup/positions/dayFiles.ts'
import { build } from '../../core/build.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { restoreGPSFromServer } from '../../upload/positionDownload.ts'

/** Fetches the truck's track of the last days, by which the exemptions for agriculture are judged. A new phone has none. */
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
