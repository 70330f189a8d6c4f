import { signal } from '../../src/core/signal.ts'
import type { Network } from '../../src/platform/links/network.ts'
import type { Conference, Participant, Track } from '../../src/platform/senses/conference.ts'
import { done, refused } from '../../src/platform/tried.ts'

/** What the app has done in the room that it joined. */
type Call = { room: string; muted: Record<Track['kind'], boolean>; properties: Record<string, string> }

export type SimulatedConference = Conference & {
  call?: Call
  enters(participant: Participant): void
  speaks(participant: Participant, level: number): void
  leaves(participant: Participant): void
}

/** Everybody has a sound and a picture, and neither carries anything. */
const tracksOf = (participant: string): Track[] =>
  (['audio', 'video'] as const).map((kind) => ({
    id: `${participant} ${kind}`,
    participant,
    kind,
    attach: () => undefined,
  }))

export function simulatedConference(network: Network): SimulatedConference {
  const tracks = signal<[Track, 'added' | 'removed']>()
  const people = signal<[Participant, 'joined' | 'left']>()
  const levels = signal<[string, number]>()

  const conference: SimulatedConference = {
    async join(_server, room) {
      if (network.kind() === 'none') return refused('failed')
      const call: Call = { room, muted: { audio: false, video: false }, properties: {} }
      conference.call = call
      const whileInCall =
        <News extends unknown[]>(listener: (...news: News) => void) =>
        (news: News) => {
          if (conference.call === call) listener(...news)
        }
      return done({
        async leave() {
          conference.call = undefined
        },
        async mute(kind, muted) {
          call.muted[kind] = muted
        },
        setProperty(name, value) {
          call.properties[name] = value
        },
        onTrack(listener) {
          for (const track of tracksOf('own')) listener(track, 'added')
          return tracks.on(whileInCall(listener))
        },
        onParticipant: (listener) => people.on(whileInCall(listener)),
        onAudioLevel: (listener) => levels.on(whileInCall(listener)),
      })
    },
    enters(participant) {
      people.emit([participant, 'joined'])
      for (const track of tracksOf(participant.id)) tracks.emit([track, 'added'])
    },
    speaks: ({ id }, level) => levels.emit([id, level]),
    leaves(participant) {
      for (const track of tracksOf(participant.id)) tracks.emit([track, 'removed'])
      people.emit([participant, 'left'])
    },
  }
  return conference
}
