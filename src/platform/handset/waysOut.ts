import type { FilePath } from '../storage/files.ts'
import type { Tried } from '../tried.ts'

/** The ways out of the app. */
export type Browser = {
  openOutside(url: string): void
  openInside(url: string, loaded: (url: string) => void): { close(): void; closed: Promise<void> }
  call(number: string): void
  navigateTo(place: { lat: number; lon: number; name: string }): void
  /** `fetched`: the newest version is on the phone, and shows as soon as the app begins anew. */
  openStorePage(): Promise<Tried<'opened' | 'fetched', 'failed'>>
  /** Whether the package is whole, and signed by those who signed this app. */
  isOwnPackage(file: FilePath): Promise<boolean>
  installPackage(file: FilePath): Promise<Tried<void, 'refused' | 'failed'>>
}
