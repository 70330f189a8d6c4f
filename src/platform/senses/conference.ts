import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

/** The camera on the driver's side of the phone, or the one on its back. */
export type Facing = 'user' | 'environment'

/** One person's sound or picture. */
export type Track = {
  kind: 'audio' | 'video'
  attach(to: HTMLMediaElement): Stop
}

/** This phone's own sound or picture. Its microphone or camera stays on until `release`. */
export type OwnTrack = Track & { mute(isMuted: boolean): void; release(): void }

export type Participant = { id: string; name: string }

export type Invitation = { server: string; app: string; token: string; room: string; name: string }

/** What a joined room reports. */
export type RoomNews = {
  track(from: Participant, track: Track): void
  /** From 0 to 1. */
  audioLevel(participant: string, level: number): void
  /** A participant has published something about himself. */
  property(name: string, value: unknown): void
  left(participant: string): void
  /** The connection has ended by itself. */
  lost(): void
}

export type Room = {
  /** Takes the phone's tracks along: in some calls, a sound that is added later isn't heard. */
  join(own: OwnTrack[]): void
  /** The old picture ends first, as a phone opens one camera at a time. Undefined if there is no other camera. */
  switchCamera(to: Facing): Promise<OwnTrack | undefined>
  leave(): void
}

export type Conference = {
  connect(to: Invitation, news: RoomNews): Promise<Tried<Room, 'failed'>>
  /** Microphone and camera, or the one of them that the driver allows. */
  ownTracks(camera: Facing): Promise<OwnTrack[]>
}
