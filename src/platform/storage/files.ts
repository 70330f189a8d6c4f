import type { Tried } from '../tried.ts'

/** `shared` is Android's storage for all apps: what lies there, and in `downloads`, stays when the app is removed. */
export type Root = 'storage' | 'cache' | 'temporary' | 'videos' | 'downloads' | 'shared'
/** As `storage/hosbackupdata/elogs.txt`. */
export type FilePath = `${Root}/${string}`
/** `full`: the phone has no space left. */
export type FileFailure = 'missing' | 'unreadable' | 'no root' | 'full'
export type FileEntry = { name: string; isFolder: boolean; size: number; changedAt: number }

/** Calls take effect in the order in which they were made, also when nobody waits for them. */
export type Files = {
  /** Whether the driver lets the app write to storage. Where the phone knows no such permission, he does. */
  isAllowed?(): Promise<boolean>
  makeFolder(path: FilePath): Promise<Tried<void, FileFailure>>
  list(folder: FilePath): Promise<Tried<FileEntry[], FileFailure>>
  stat(path: FilePath): Promise<Tried<FileEntry, FileFailure>>
  readText(path: FilePath): Promise<Tried<string, FileFailure>>
  /** All of them, or so many from one on: fewer where the file ends. */
  readBytes(path: FilePath, from?: number, length?: number): Promise<Tried<Uint8Array, FileFailure>>
  /** Whole and swapped in: whoever reads meanwhile gets the old file or the new one. Makes missing folders. */
  write(path: FilePath, content: string | Uint8Array): Promise<Tried<void, FileFailure>>
  append(path: FilePath, content: string | Uint8Array): Promise<Tried<void, FileFailure>>
  copy(from: FilePath, to: FilePath): Promise<Tried<void, FileFailure>>
  move(from: FilePath, to: FilePath): Promise<Tried<void, FileFailure>>
  remove(path: FilePath): Promise<Tried<void, FileFailure>>
  openInOtherApp(path: FilePath, mimeType: string): Promise<Tried<void, FileFailure | 'no app'>>
  /** The driver picks a document; it is copied to the temporary root. */
  letPick(mimeTypes: string[]): Promise<FilePath | 'cancelled'>
}
