import type { FilePath } from '../storage/files.ts'
import type { Tried } from '../tried.ts'

/** Opens other apps, pages and the store. */
export type Browser = {
  openOutside(url: string): void
  openInside(url: string, loaded: (url: string) => void): { close(): void; closed: Promise<void> }
  call(number: string): void
  navigateTo(place: { lat: number; lon: number; name: string }): void
  /** 'opened': the app's page in the store is open. 'fetched': the newest version is on the phone, and runs when the app starts anew. */
  openStorePage(): Promise<Tried<'opened' | 'fetched', 'failed'>>
  /** Whether the package is undamaged, and signed with this app's own signature. */
  isOwnPackage(file: FilePath): Promise<boolean>
  installPackage(file: FilePath): Promise<Tried<void, 'refused' | 'failed'>>
}
