import { BACKUP_FOLDER } from '../../core/backupFolder.ts'
import { isSecret } from '../../core/bytes/secrets.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { done, refused, type Tried } from '../../platform/tried.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { db } from '../db.ts'
import { configNumber, type Settings, setConfigSettingsStr, storeLater } from '../settings.ts'
import { isSignedIn } from '../signIn.ts'
import { restoreState } from '../snapshot/restoreState.ts'
import { settleSettings } from './settleSettings.ts'
import { readSettings, writeSettings } from './storedSettings.ts'

const { every } = ownTimers()

export type LastRun = {
  /** The last moment at which it is known to have run, in ms; 0 before the first start. */
  lastTimeInApp: number
  /** It ended in a moving truck. */
  hasDriven: boolean
  /** The run ended while an officer had the phone. */
  endedInInspection: boolean
}

/** The settings are in memory, and so is the state that begins with them. Tells how the last run ended. */
export const settingsLoaded = signal<LastRun>()

/** Call it once per run, after `createTables`. */
export async function loadSettings(): Promise<Tried<void, 'failed'>> {
  const found = await readSettings()
  if (!found.ok) return found

  const now = Date.now()
  const { platform } = await phone.device.details()
  const before = { ...found.value.settings, CURRENT_DUTY: await knownDuty(found.value.settings) }
  const settings = settleSettings(before, now)
  const missed = await writeSettings(found.value, settings)
  // A phone that can't even store its first settings would forget the sign-in: it doesn't start. One that has only become full does, as the
  // driver must be able to show his log.
  if (found.value.rows.size === 0 && missed.some((key) => !isSecret(key)))
    return refused('failed', 'The settings were not stored')
  restoreState(settings)
  storeLater(missed)

  const insomnia = platform.startsWith('iP') && configNumber('ENABLE_INSOMNIA_IOS') === 1
  phone.screen.keepAwake(insomnia)
  every(
    'lastTimeInApp',
    30 * SECOND,
    () => isSignedIn() && setConfigSettingsStr('LAST_TIME_IN_APP', Date.now()),
  )
  void makeBackupFolder()
  settingsLoaded.emit({
    lastTimeInApp: Number(before.LAST_TIME_IN_APP),
    hasDriven: before.CURRENT_DUTY === DRIVING && before.LAST_MOTION_STATE !== 0,
    endedInInspection: Number(before.CURRENTLY_IN_INSPECT_MODE) > 0,
  })
  return done(undefined)
}

const knownDuty = async ({ CURRENT_DUTY, PERSON_ID }: Settings) =>
  [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY].includes(Number(CURRENT_DUTY))
    ? CURRENT_DUTY
    : latestDuty(Number(PERSON_ID))

/** The last duty in the driver's log. It counts if the settings hold no valid duty. */
async function latestDuty(peopleID: number): Promise<Duty> {
  const [latest] = await db.read<{ status: Duty }>(
    'SELECT status FROM elog WHERE peopleid = ? AND status BETWEEN 0 AND 3 ORDER BY starttime DESC LIMIT 1',
    [peopleID],
  )
  return latest?.status ?? OFF_DUTY
}

async function makeBackupFolder(): Promise<void> {
  const made = await phone.files.makeFolder(`storage/${BACKUP_FOLDER}`)
  if (made.ok || made.why !== 'no root') return
  await showMessage('There was a problem finding the path to the backup folder.', 'HOS BACKUP', 'Close')
}
