import type { Network } from '../../src/platform/links/network.ts'
import type {
  Conference,
  Facing,
  Invitation,
  OwnTrack,
  Participant,
  RoomNews,
  Track,
} from '../../src/platform/senses/conference.ts'
import { done, refused } from '../../src/platform/tried.ts'

type Kind = Track['kind']

/** The pictures and sounds of a call. A test does without. */
export type Films = {
  /** This phone's camera or microphone. Rejects if the phone has none, or the driver doesn't allow it. */
  own(kind: Kind, camera: Facing): Promise<MediaStream>
  /** What comes from everybody else in the call. */
  office(kind: Kind): MediaStream | undefined
}

type Own = OwnTrack & { camera?: Facing; isMuted: boolean }
type Call = { invitation: Invitation; news: RoomNews; own?: Own[] }

export type SimulatedConference = Conference & {
  call?: Call
  live: Own[]
  /** What may go wrong or take its time: a slow server, a driver who thinks about it, a broken camera. */
  trouble: {
    connects?: Promise<unknown>
    refuses?: boolean
    opensCamera?: Promise<unknown>
    noCamera?: boolean
    /** The camera that doesn't open. */
    broken?: Facing
  }
  enters(participant: Participant): void
}

export function simulatedConference(network: Network, films?: Films): SimulatedConference {
  async function open(kind: Kind, camera: Facing): Promise<Own[]> {
    await conference.trouble.opensCamera
    const { noCamera, broken } = conference.trouble
    if (noCamera || (kind === 'video' && camera === broken)) return []
    const stream = await films?.own(kind, camera).catch(() => 'none' as const)
    if (stream === 'none') return []
    const track: Own = {
      ...playing(kind, stream),
      camera: kind === 'video' ? camera : undefined,
      isMuted: false,
      mute(isMuted) {
        track.isMuted = isMuted
        for (const one of stream?.getTracks() ?? []) one.enabled = !isMuted
      },
      release() {
        conference.live = conference.live.filter((one) => one !== track)
        for (const one of stream?.getTracks() ?? []) one.stop()
      },
    }
    conference.live.push(track)
    return [track]
  }

  const conference: SimulatedConference = {
    live: [],
    trouble: {},
    async connect(invitation, news) {
      await conference.trouble.connects
      if (network.kind() === 'none' || conference.trouble.refuses) return refused('failed')
      const call: Call = { invitation, news }
      return done({
        join(own) {
          call.own = own as Own[]
          conference.call = call
        },
        async switchCamera(to) {
          for (const track of call.own ?? []) if (track.kind === 'video') track.release()
          return (await open('video', to))[0]
        },
        leave() {
          if (conference.call === call) conference.call = undefined
        },
      })
    },
    ownTracks: async (camera) => [...(await open('audio', camera)), ...(await open('video', camera))],
    enters(participant) {
      for (const kind of ['audio', 'video'] as const)
        conference.call?.news.track(participant, playing(kind, films?.office(kind)))
    },
  }
  return conference
}

const playing = (kind: Kind, stream: MediaStream | undefined): Track => ({
  kind,
  attach(to) {
    to.srcObject = stream ?? null
    return () => {
      to.srcObject = null
    }
  },
})
