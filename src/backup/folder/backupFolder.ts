// The files that survive a lost database: the log, the engine's records, the track and the device's log.
import { BACKUP_FOLDER } from '../../core/backupFolder.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { phone } from '../../platform/phone.ts'
import type { FileFailure, FilePath } from '../../platform/storage/files.ts'
import { refused, type Tried } from '../../platform/tried.ts'
import { turns } from '../../platform/turns.ts'

const PATH: FilePath = `storage/${BACKUP_FOLDER}`
export const backupPath = (name: string): FilePath => `${PATH}/${name}`

/** The names of the files that contain `tag`; none if the folder can't be read. */
export async function getBackupFileList(tag = ''): Promise<string[]> {
  const found = await phone.files.list(PATH)
  if (!found.ok && found.why !== 'missing') deviceLog(`error.code: ${found.why}`)
  return found.ok
    ? found.value.filter(({ name, isFolder }) => !isFolder && name.includes(tag)).map(({ name }) => name)
    : []
}

const writers = new Map<string, ReturnType<typeof turns>>()

/**
 * Writes a file block by block beside the old one, and puts it in the old one's place when it is complete. If a block
 * throws or can't be written, the old file stays as it was. Only one caller at a time writes a file; the next one
 * waits.
 */
export function writeBackupFile(
  name: string,
  blocks: AsyncIterable<string> | Iterable<string>,
): Promise<Tried<void, FileFailure>> {
  const inTurn = writers.get(name) ?? turns()
  writers.set(name, inTurn)
  return inTurn(() => writeBeside(name, blocks))
}

async function writeBeside(
  name: string,
  blocks: AsyncIterable<string> | Iterable<string>,
): Promise<Tried<void, FileFailure>> {
  const unfinished: FilePath = `temporary/${name}`
  try {
    const begun = await phone.files.write(unfinished, '')
    if (!begun.ok) return begun
    for await (const block of blocks) {
      const written = await phone.files.append(unfinished, block)
      if (!written.ok) return written
    }
    return await phone.files.move(unfinished, backupPath(name))
  } catch (fault) {
    deviceLog(`writeBackupFile: ${name}, ${fault}`, 'always')
    return refused('unreadable', String(fault))
  } finally {
    // The file has been moved away, unless something failed.
    void phone.files.remove(unfinished)
  }
}

export async function removeEngineFile(name: string): Promise<void> {
  await phone.files.remove(backupPath(name))
}
