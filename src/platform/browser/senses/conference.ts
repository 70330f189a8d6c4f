import { once } from '../../once.ts'
import { pending } from '../../pending.ts'
import type { Conference, Facing, Invitation, OwnTrack, RoomNews, Track } from '../../senses/conference.ts'
import { done, refused } from '../../tried.ts'
import type { ClientConnection, ClientRoom, ClientTrack, ConferenceClient } from './conferenceClient.ts'

/** The height of the pictures that are sent and received. The call is shown small, and the driver pays for the data. */
const HEIGHT = 180

/** In ms. If somebody leaves while a track is being changed, the library never reports the end of that change. */
const LONGEST_CHANGE = 3000

/** Loaded with the first call: the library is as big as the rest of the app. */
const clientLibrary = once(async () => {
  const client = (await import('conference-client')).default!
  client.init({ disableThirdPartyRequests: true })
  client.setLogLevel(client.logLevels.INFO)
  return client
})

export const browserConference = (): Conference => ({
  async connect(invitation, news) {
    const client = await clientLibrary().catch(() => undefined)
    const connection = client && (await connectionTo(client, invitation, news))
    if (!connection) return refused('failed')

    const room = connection.initJitsiConference(invitation.room, { openBridgeChannel: true })
    room.setReceiverVideoConstraint(HEIGHT)
    room.setSenderVideoConstraint(HEIGHT).catch(ignore)
    room.setDisplayName(invitation.name)
    listenIn(room, client.events.conference, news)
    let picture: ClientTrack | undefined
    return done({
      join(own) {
        const tracks = own.map((track) => clientTracks.get(track)!)
        picture = tracks.find((track) => track.getType() === 'video')
        for (const track of tracks) room.addTrack(track).catch(ignore)
        room.join()
      },
      async switchCamera(to) {
        const old = picture
        old?.getTrack().stop()
        ;[picture] = await open(client, ['video'], to)
        const replaced = room.replaceTrack(old ?? null, picture ?? null).catch(ignore)
        await Promise.race([replaced, new Promise((done) => setTimeout(done, LONGEST_CHANGE))])
        void old?.dispose().catch(ignore)
        return picture && ownTrack(picture)
      },
      leave() {
        // The room ends its own tracks. A camera that is just being changed isn't among them yet.
        void picture?.dispose().catch(ignore)
        void room
          .leave()
          .catch(ignore)
          .then(() => connection.disconnect())
          .catch(ignore)
      },
    })
  },

  async ownTracks(camera) {
    const client = await clientLibrary()
    const both = await open(client, ['audio', 'video'], camera)
    if (both.length > 0) return both.map(ownTrack)
    return [...(await open(client, ['audio'], camera)), ...(await open(client, ['video'], camera))].map(
      ownTrack,
    )
  },
})

/** What the library fails at must not keep a call from ending. */
const ignore = () => undefined

const open = (
  client: ConferenceClient,
  devices: Track['kind'][],
  facingMode: Facing,
): Promise<ClientTrack[]> => client.createLocalTracks({ devices, facingMode }).catch(() => [])

async function connectionTo(
  client: ConferenceClient,
  { server, app, token }: Invitation,
  news: RoomNews,
): Promise<ClientConnection | undefined> {
  const connection = new client.JitsiConnection(app, token, {
    hosts: { domain: server, muc: `conference.${server}` },
    bosh: `https://${server}/http-bind`,
    serviceUrl: `wss://${server}/xmpp-websocket`,
    clientNode: `https://${server}/jitsimeet`,
    openBridgeChannel: 'websocket',
    useStunTurn: true,
    // Without a list from here, the library asks a public server, which then learns the phone's address.
    p2p: { useStunTurn: true, stunServers: [] },
  })
  const { promise: isConnected, settle } = pending<boolean>()
  const { CONNECTION_ESTABLISHED, CONNECTION_FAILED, CONNECTION_DISCONNECTED } = client.events.connection
  connection.addEventListener(CONNECTION_ESTABLISHED, () => settle(true))
  // A connection may also end without a failure.
  for (const end of [CONNECTION_FAILED, CONNECTION_DISCONNECTED]) {
    connection.addEventListener(end, () => {
      settle(false)
      news.lost()
    })
  }
  connection.connect()
  return (await isConnected) ? connection : undefined
}

function listenIn(room: ClientRoom, events: Record<string, string>, news: RoomNews): void {
  room.on(events.TRACK_ADDED, (track: ClientTrack) => {
    if (track.isLocal()) return
    const id = track.getParticipantId()
    news.track({ id, name: room.getParticipantById(id)?.getDisplayName() ?? '' }, playing(track))
  })
  room.on(events.PARTICIPANT_PROPERTY_CHANGED, (_: unknown, name: string, _old: unknown, value: unknown) =>
    news.property(name, value),
  )
  room.on(events.TRACK_AUDIO_LEVEL_CHANGED, news.audioLevel)
  room.on(events.USER_LEFT, news.left)
}

const playing = (track: ClientTrack): Track => ({
  kind: track.getType(),
  attach(to) {
    track.attach(to)
    return () => track.detach(to)
  },
})

const clientTracks = new WeakMap<OwnTrack, ClientTrack>()

function ownTrack(track: ClientTrack): OwnTrack {
  const own: OwnTrack = {
    ...playing(track),
    mute: (isMuted) => void (isMuted ? track.mute() : track.unmute()).catch(ignore),
    release: () => void track.dispose().catch(ignore),
  }
  clientTracks.set(own, track)
  return own
}
