import type { FileFailure, FilePath } from '../storage/files.ts'
import type { Tried } from '../tried.ts'

export type MediaFailure = 'cancelled' | 'not allowed' | 'failed'

/** The file grows while it is recorded: if the phone breaks or the app is killed, it holds all but the last seconds. */
export type Recording = { stop(): Promise<Tried<void, FileFailure>> }

export type SoundPlayer = {
  start(): void
  stop(): void
  /** 0 to 1. */
  setVolume(volume: number): void
  positionMs(): number
  ended: Promise<void>
}

export type Media = {
  /** Whether the driver has allowed it already. He isn't asked. */
  mayUseCamera(): Promise<boolean>
  askForCamera(): Promise<boolean>
  askForMicrophone(): Promise<boolean>
  /** Stores a JPEG in the temporary root. The quality goes from 0 to 100. */
  takePicture(quality: number): Promise<Tried<FilePath, MediaFailure>>
  recordSound(to: FilePath): Promise<Tried<Recording, MediaFailure>>
  playSound(file: FilePath): Promise<Tried<SoundPlayer, MediaFailure>>
  /** Films with the back camera, while the driver goes on using the app. */
  film(to: FilePath, options: { sound: boolean }): Promise<Tried<Recording, MediaFailure>>
  /** Shows the film on the whole screen, until it ends or the driver closes it. */
  playFilm(file: FilePath): Promise<Tried<void, MediaFailure>>
}
