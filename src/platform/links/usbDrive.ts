/*
 * Stores texts as named files on a USB drive, with failures returned as values.
 */
import type { Tried } from '../tried.ts'

export type UsbDrive = {
  init(): Promise<Tried<void, 'failed'>>
  isSupported(): Promise<Tried<boolean, 'failed'>>
  list(): Promise<Tried<string[], 'failed'>>
  save(fileName: string, content: string): Promise<Tried<void, 'failed'>>
}
