/*
 * Asks the driver after a broken-off run whether to start in safe mode, and starts normally if he
 * lets ten seconds pass. Only the second button sets the flag in `appState`, records a note in the
 * log and sends the engine files. `startUp` waits for the answer before it shows the home page.
 */
import { getBackupFileList } from '../../backup/folder/backupFolder.ts'
import { uploadDiagLogBackupFile } from '../../backup/uploads/backupUploads.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'

const { cancel, every } = ownTimers()

const COUNTDOWN = 'safe mode countdown'
const SECONDS_TO_ANSWER = 10

/** If the last run broke off, the driver may start without what it has left behind. */
export async function offerSafeMode(): Promise<void> {
  // `startUp` sets APP_ABNORMALLY_EXITED to 1 for the present run only after this has returned, so
  // the value read here is still that of the last run.
  const isWanted =
    configNumber('CURRENTLY_IN_INSPECT_MODE') === 0 &&
    configNumber('APP_ABNORMALLY_EXITED') !== 0 &&
    configNumber('ALLOW_SAFE_MODE') !== 0
  // Buttons count from 1, so 2 is 'Start In Safe Mode'.
  if (isWanted && checkConnection() && (await ask()) === 2) await enterSafeMode()
}

async function ask(): Promise<number> {
  const { answer, withdraw, setMsg2 } = raisePrompt({
    title: 'ABNORMAL EXIT DETECTED',
    msg: 'Your app was abnormally exited. If you are having problems you can start in Safe Mode?',
    buttons: ['Start Normal', 'Start In Safe Mode'],
  })
  let seconds = SECONDS_TO_ANSWER
  // The first tick writes 9, the ninth writes 1 and the tenth withdraws the prompt, which settles
  // `answer`.
  every(COUNTDOWN, SECOND, () => {
    seconds--
    if (seconds === 0) withdraw()
    else setMsg2(text('Starting normally in {0} seconds.', seconds))
  })
  const { button } = await answer
  // Without this the countdown would run on after an answer, and below zero.
  cancel(COUNTDOWN)
  return button
}

async function enterSafeMode(): Promise<void> {
  appState.safeMode = true
  await saveEldEdits(`App entered in Safe Mode at ${formatDate(Date.now(), 'MM/DD/YYYY')}`, {
    type: AUDIT_NOTE,
  })
  // Neither the uploads nor the closing of the notice is awaited, as the start must go on
  // meanwhile.
  void uploadEngineFiles()
  const message = 'App started in Safe Mode. To leave Safe Mode exit the app and start again.'
  void showMessage(message, 'SAFE MODE', 'Close')
}

/** In these files the support may find why the last run broke off. */
async function uploadEngineFiles(): Promise<void> {
  const names = await getBackupFileList('Engine-')
  deviceLog(`ENGINE LIST: FileList: ${names}`)
  for (const name of names) void uploadDiagLogBackupFile(name, `${getPeopleID()}-`)
}
