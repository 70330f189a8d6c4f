import type { Tried } from '../tried.ts'

/** `shared` is Android's storage for all apps. Files there and in `downloads` stay when the app is removed. */
export type Root = 'storage' | 'cache' | 'temporary' | 'videos' | 'downloads' | 'shared'
/** For example `storage/hosbackupdata/elogs.txt`. */
export type FilePath = `${Root}/${string}`
/** 'full': the phone has no space left. */
export type FileFailure = 'missing' | 'unreadable' | 'no root' | 'full'
export type FileEntry = { name: string; isFolder: boolean; size: number; changedAt: number }

/** Calls take effect in the order in which they were made, even if they aren't awaited. */
export type Files = {
  /** Whether the driver lets the app write to storage. Missing on phones that need no permission for it. */
  isAllowed?(): Promise<boolean>
  makeFolder(path: FilePath): Promise<Tried<void, FileFailure>>
  list(folder: FilePath): Promise<Tried<FileEntry[], FileFailure>>
  stat(path: FilePath): Promise<Tried<FileEntry, FileFailure>>
  readText(path: FilePath): Promise<Tried<string, FileFailure>>
  /** Reads the whole file, or `length` bytes from `from` on. Fewer come if the file ends before. */
  readBytes(path: FilePath, from?: number, length?: number): Promise<Tried<Uint8Array, FileFailure>>
  /** Replaces the whole file at once: a reader gets the old one or the new one, never a mix. Makes missing folders. */
  write(path: FilePath, content: string | Uint8Array): Promise<Tried<void, FileFailure>>
  append(path: FilePath, content: string | Uint8Array): Promise<Tried<void, FileFailure>>
  copy(from: FilePath, to: FilePath): Promise<Tried<void, FileFailure>>
  move(from: FilePath, to: FilePath): Promise<Tried<void, FileFailure>>
  remove(path: FilePath): Promise<Tried<void, FileFailure>>
  openInOtherApp(path: FilePath, mimeType: string): Promise<Tried<void, FileFailure | 'no app'>>
  /** Lets the driver pick a document, and copies it to the temporary root. */
  letPick(mimeTypes: string[]): Promise<FilePath | 'cancelled'>
}
