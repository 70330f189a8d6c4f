import { db } from '../../config/db.ts'
import { getAppNumericVer } from '../../config/facts/version.ts'
import { removeTempFile } from '../../config/removeTempFile.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { allQueues } from '../../core/queues.ts'
import { LAST_SIGNATURE, OFFICIALS_SIGNATURE, TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { calendarOf, dayDelta, instantOf, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { wholeNumber } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import type { FileEntry, FilePath } from '../../platform/storage/files.ts'

const lastPartOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** Signatures that are given once and used again. */
const LASTING = [OFFICIALS_SIGNATURE, LAST_SIGNATURE].map(lastPartOf)

/** Files that still wait for the carrier, or for the driver to see them. */
const namedFiles = () =>
  allQueues()
    .flatMap(({ table, files = [] }) => files.map((column) => `SELECT ${column} AS file FROM ${table}`))
    .join(' UNION ')

/** Deletes temporary files from before yesterday. */
export async function removeOldTemporaryFiles(): Promise<void> {
  // The waiting files are read before the folder. A picture that is taken in between is too new to be deleted.
  const waiting = await db.tryRead<{ file: string | null }>(namedFiles())
  if (!waiting.ok) return
  const kept = new Set([...LASTING, ...waiting.value.map(({ file }) => lastPartOf(file ?? ''))])
  const yesterday = dayDelta(todayMidnight(), -1)
  for (const file of await filesIn(TEMP_FILES)) {
    const isOld = setToMidnightTz(file.changedAt) < yesterday
    if (isOld && !kept.has(file.name) && !isComingApp(file))
      await removeTempFile(`${TEMP_FILES}/${file.name}`)
  }
}

/** In bytes. A smaller package was cut off on its way. */
const WHOLE_PACKAGE = 23_000_000

/** Whether the file is a newer version of the app that waits to be installed: `v602.apk` and `v6020.apk` are both 6.0.2. */
function isComingApp({ name, size }: FileEntry): boolean {
  if (!name.endsWith('.apk') || size < WHOLE_PACKAGE) return false
  const version = wholeNumber(name.slice(1)) ?? 0
  return (version <= 999 ? version * 10 : version) > getAppNumericVer()
}

/** The names have 29 characters, and tell the day as MMDDYY. */
const ELD_FILE = /^.{9}(\d\d)(\d\d)(\d\d).*$/

/** Deletes ELD output files two days after they were made. */
export async function removeOldOutputFiles(): Promise<void> {
  for (const { name } of await filesIn('storage/')) {
    const day = dayOfEldFile(name)
    if (day === undefined || Date.now() - day <= 2 * DAY_UNIX) continue
    deviceLog(`Removing FMCSA File ${name}`)
    const removed = await phone.files.remove(`storage/${name}`)
    deviceLog(`FMCSA File ${removed.ok ? 'Removed' : 'Remove failed'} ${name}`)
  }
}

function dayOfEldFile(name: string): number | undefined {
  const parts = name.length === 29 && name.includes('.txt') && ELD_FILE.exec(name)
  if (!parts) return undefined
  const [month, day, year] = parts.slice(1).map(Number)
  const midnight = instantOf({ year: 2000 + year, month, day })
  // A name may tell a day that doesn't exist, as 31 February.
  return calendarOf(midnight).day === day && calendarOf(midnight).month === month ? midnight : undefined
}

async function filesIn(folder: FilePath): Promise<FileEntry[]> {
  const found = await phone.files.list(folder)
  if (found.ok) return found.value.filter(({ isFolder }) => !isFolder)
  if (found.why !== 'missing') deviceLog(`error.code: ${found.why}`)
  return []
}
