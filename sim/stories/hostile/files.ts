// The files that the app reads: what an honest one holds, and who reads it.
import { engineFileName, monthBefore } from '../../../src/backup/engine/monthFile.ts'
import { restoreMonth } from '../../../src/backup/engine/restoreMonth.ts'
import { backupPath } from '../../../src/backup/folder/backupFolder.ts'
import { previewLogFile, updateLogFromFile } from '../../../src/backup/log/restoreLog.ts'
import { backUpLog, logBackupName } from '../../../src/backup/log/saveLog.ts'
import { restoreTrackOf } from '../../../src/backup/positions/dayFiles.ts'
import { dayFile, rollingFile } from '../../../src/backup/positions/positionFile.ts'
import { reload, restoreTrack } from '../../../src/backup/positions/restoreTrack.ts'
import { getPeopleID } from '../../../src/config/signIn.ts'
import { loadMemorySnapShot } from '../../../src/config/snapshot/loadMemorySnapShot.ts'
import { getJobState, snapshotFile } from '../../../src/config/snapshot/storeJobState.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { replaceLanguages } from '../../../src/i18n/language.ts'
import { parseTranslations } from '../../../src/i18n/translationFile.ts'
import { readImage } from '../../../src/link_wifi_ble/firmware/image.ts'
import { loadTabletPair } from '../../../src/link_wifi_ble/pairing/pairingFile.ts'
import { phone } from '../../../src/platform/phone.ts'
import type { FilePath } from '../../../src/platform/storage/files.ts'

/**
 * One file and the app's own way of reading it. read is not handed the text, so whoever wants a
 * changed text read must write it to path first.
 */
type ReadFile = {
  path: FilePath
  text: string
  read(): unknown
}

/**
 * A file that can't be read counts as empty, so callers get a text in either case.
 */
const textOf = async (path: FilePath) => {
  const read = await phone.files.readText(path)
  return read.ok ? read.value : ''
}

/** The files that the app makes and reads for the driver who is signed in. He must have a log. */
export async function filesOfPhone(): Promise<Record<string, ReadFile>> {
  // The time is taken once, so that the names of the files and the times within them agree.
  const [me, today, now] = [getPeopleID(), todayMidnight(), Date.now()]
  const month = monthBefore(now, 0)
  const position = `5,41,90,3,37.08,-94.51,${me},0,gps,${now},-6\r\n`
  const record = `${me}|41|${now}|${now}|${now}|1250,88,5000.5,5120.55,37.08,-94.51|412|1XKYDP9X1KJ253118|1|0|10\n`
  // The backup has to be made before its text can be read below. Apart from the log, the texts
  // returned here are not written to the phone by this function.
  await backUpLog()
  const logName = logBackupName(today)
  const log = await textOf(backupPath(logName))
  // This file carries the same text as the driver's own backup. What differs is its name and the
  // second argument with which it is read.
  const change = `officeelogs-${me}-20260610-7-${today}.txt`
  const language: FilePath = 'storage/language.txt'
  return {
    log: {
      path: backupPath(logName),
      text: log,
      // The restore runs just when the preview gives a truthy result, so a file that fails there
      // isn't restored.
      read: async () => (await previewLogFile(logName)) && updateLogFromFile(logName),
    },
    'change by the office': {
      path: backupPath(change),
      text: log,
      read: () => updateLogFromFile(change, 'duty statuses'),
    },
    'engine records': {
      path: backupPath(engineFileName(now)),
      text: record.repeat(3),
      // The month and the file's name both come from now, so the month restored is the one that
      // the file is named for.
      read: () => restoreMonth(month),
    },
    track: {
      path: backupPath(rollingFile(me, now)),
      text: position.repeat(3),
      read() {
        // The flag is shared state and may still be set from an earlier read. Clearing it lets the
        // track be restored more than once in a run.
        reload.isDone = false
        return restoreTrack()
      },
    },
    'track of a day': {
      path: backupPath(dayFile(me, today)),
      text: position.repeat(3),
      read: () => restoreTrackOf(today),
    },
    'state of the app': { path: snapshotFile(me), text: getJobState(), read: loadMemorySnapShot },
    pairing: {
      path: 'storage/tabletpair.dat',
      text: '98CDAC5E0999,42,V2,30,1184,600000',
      read: loadTabletPair,
    },
    language: {
      path: language,
      text: 'Language|Spanish|Punjabi\rYes|Sí|ਹਾਂ\rNo|No|ਨਹੀਂ\r',
      // If the text can't be parsed, an empty table is passed on in place of null. In the sample,
      // columns are split by "|" and rows end with a carriage return.
      read: async () => replaceLanguages(parseTranslations(await textOf(language)) ?? {}),
    },
    firmware: {
      path: 'cache/ELDv2-412.bin',
      text: 'E9030010'.repeat(20),
      // The text has 160 characters, 20 times 8, of which the first 40 are passed on: five
      // repeats.
      read: async () => readImage((await textOf('cache/ELDv2-412.bin')).slice(0, 40)),
    },
  }
}
