import type { FilePath } from './files.ts'
import type { Stop } from './stop.ts'
import type { Tried } from './tried.ts'

export type MediaFailure = 'cancelled' | 'not allowed' | 'failed'

export type SoundPlayer = {
  start(): void
  stop(): void
  setVolume(volume: number): void
  positionMs(): number
  ended: Promise<void>
}

export type Media = {
  askForCamera(): Promise<boolean>
  askForMicrophone(): Promise<boolean>
  /** One JPEG, in the temporary root. */
  takePicture(quality: number): Promise<Tried<FilePath, MediaFailure>>
  recordSound(to: FilePath): Promise<Tried<{ stop(): Promise<void> }, MediaFailure>>
  playSound(file: FilePath): Promise<Tried<SoundPlayer, MediaFailure>>
  /** Films in the background; each finished piece is a file of the videos root. */
  film(
    options: { pieceSeconds: number; sound: boolean },
    piece: (file: FilePath) => void,
  ): Promise<Tried<Stop, MediaFailure>>
  playFilm(file: FilePath): Promise<Tried<void, MediaFailure>>
}
