import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type Participant = { id: string; name: string; properties: Record<string, string> }
export type Track = {
  id: string
  participant: string | 'own'
  kind: 'audio' | 'video'
  attach(to: HTMLMediaElement): void
}

export type Room = {
  leave(): Promise<void>
  mute(kind: 'audio' | 'video', muted: boolean): Promise<void>
  setProperty(name: string, value: string): void
  onTrack(listener: (track: Track, change: 'added' | 'removed') => void): Stop
  onParticipant(listener: (participant: Participant, change: 'joined' | 'changed' | 'left') => void): Stop
  onAudioLevel(listener: (participant: string, level: number) => void): Stop
}

export type Conference = {
  join(server: string, room: string, token: string, name: string): Promise<Tried<Room, 'failed'>>
}
