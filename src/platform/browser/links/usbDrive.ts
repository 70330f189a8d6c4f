import type { UsbDrive } from '../../links/usbDrive.ts'
import { done, refused, type Tried } from '../../tried.ts'

/** TypeScript doesn't know this yet. */
type Chooser = { showDirectoryPicker(wish: { mode: 'readwrite' }): Promise<FileSystemDirectoryHandle> }

export const hasFolderChooser = 'showDirectoryPicker' in window

/** The driver picks the drive in the browser's list of folders, or any other folder. */
export function browserUsbDrive(): UsbDrive {
  /** The driver is asked once, for all calls: a browser shows only one such list at a time. */
  let drive: Promise<FileSystemDirectoryHandle> | undefined

  async function onDrive<Value>(
    act: (drive: FileSystemDirectoryHandle) => Promise<Value>,
  ): Promise<Tried<Value, 'failed'>> {
    try {
      drive ??= (window as unknown as Chooser).showDirectoryPicker({ mode: 'readwrite' })
      return done(await act(await drive))
    } catch (fault) {
      drive = undefined
      return refused('failed', String(fault))
    }
  }

  return {
    init: async () => done(undefined),
    isSupported: async () => done(true),
    list: () => onDrive((drive) => Array.fromAsync(drive.keys())),
    save: (fileName, content) =>
      onDrive(async (drive) => {
        const file = await drive.getFileHandle(fileName, { create: true })
        const writable = await file.createWritable()
        await writable.write(content)
        await writable.close()
      }),
  }
}
