import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

/** The one that looks at the driver, or the one that looks away from him. */
export type Facing = 'user' | 'environment'

/** A sound or a picture. */
export type Track = {
  kind: 'audio' | 'video'
  attach(to: HTMLMediaElement): Stop
}

/** Of this phone: its microphone or camera is on until it is released. */
export type OwnTrack = Track & { mute(isMuted: boolean): void; release(): void }

export type Participant = { id: string; name: string }

export type Invitation = { server: string; app: string; token: string; room: string; name: string }

/** What comes from a room that was joined. */
export type RoomNews = {
  track(from: Participant, track: Track): void
  /** From 0 to 1. */
  audioLevel(participant: string, level: number): void
  /** Somebody has set it on himself. */
  property(name: string, value: unknown): void
  left(participant: string): void
  /** The connection has ended by itself. */
  lost(): void
}

export type Room = {
  /** The tracks go in with us: added later, a sound gets lost in some calls. */
  join(own: OwnTrack[]): void
  /** A phone opens one camera at a time: the old picture ends first. Undefined where there is no other. */
  switchCamera(to: Facing): Promise<OwnTrack | undefined>
  leave(): void
}

export type Conference = {
  connect(to: Invitation, news: RoomNews): Promise<Tried<Room, 'failed'>>
  /** Microphone and camera, or what the driver allows of them. */
  ownTracks(camera: Facing): Promise<OwnTrack[]>
}
