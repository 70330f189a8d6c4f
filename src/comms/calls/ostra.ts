// The driver's side of a video call with the office.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { phone } from '../../platform/phone.ts'
import type { Conference, Facing, OwnTrack, Room, RoomNews, Track } from '../../platform/senses/conference.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { wholeOf } from '../../server/fields.ts'
import { getConferenceToken } from './callRequests.ts'
import { talkingPerson } from './talkingPerson.ts'

export type CallStatus = 'Calling . . .' | 'Connected' | 'Disconnected' | 'Failed to Connect'

/** Another person in the call. Picture and voice arrive one after the other. */
type Caller = { participant: string; personID: number } & Partial<Record<Track['kind'], Track>>

/** What the driver sees of his call. His choice of camera and of mute holds for the next call, too. */
export const ostra = record(() => ({
  callStatus: 'Calling . . .' as CallStatus,
  picture: undefined as OwnTrack | undefined,
  callers: [] as Caller[],
  talkingPeopleID: undefined as number | undefined,
  facingMode: 'user' as Facing,
  muteMeStatus: false,
  /** The office has muted the driver. */
  remoteMuteMe: false,
}))

/** The people whose pictures are shown: the one who talks, or everybody until somebody does. */
export function callersInSight(): Caller[] {
  const seen = ostra.callers.filter(({ video }) => video)
  const talking = seen.filter(({ personID }) => personID === ostra.talkingPeopleID)
  return talking.length > 0 ? talking : seen
}

/** Who drives alone only hears the office. In a team, one of the two has his eyes free. */
export const isOnlyHeard = () => isTruckMoving() && !routeData.coDriverNotDriving && !isTeamToday()

export type CallOptions = {
  server: string
  channel: string
  /** The driver's id, by which the office recognizes him. */
  personID: number
  /** Called when the driver ends the call, not when the office does. */
  hungUp(): void
}

type Chat = {
  options: CallOptions
  /** Set while the call is connected. A track that arrives without it came after the end. */
  room?: Room
  tracks: OwnTrack[]
  /** How loud each person was last. Key: person id. */
  levels: Map<number, number>
}

let chat: Chat | undefined

export type Beginning = 'begun' | 'refused' | 'not available'

/** `begun`: the conference server has let the driver in. What happens from then on stands in `ostra`. */
export async function beginConferenceCall(options: CallOptions): Promise<Beginning> {
  const { conference } = phone
  if (!conference) return 'not available'
  const wasInRoom = chat?.room !== undefined
  endChat()
  const mine: Chat = { options, tracks: [], levels: new Map() }
  chat = mine
  Object.assign(ostra, { callStatus: 'Calling . . .', remoteMuteMe: false })
  videoCall.isInChat = true
  // The conference server needs a moment to notice that the driver has left his last call.
  if (wasInRoom) await wait(3 * SECOND)

  const token = await getConferenceToken()
  if (chat !== mine) return 'begun'
  if (token) {
    void enter(mine, conference, token)
    return 'begun'
  }
  leave(mine, 'Failed to Connect')
  return 'refused'
}

async function enter(mine: Chat, conference: Conference, token: string): Promise<void> {
  const { server, channel, personID } = mine.options
  const invitation = { server, app: 'OstraApp', token, room: channel, name: String(personID) }
  const connected = await conference.connect(invitation, newsFor(mine))
  if (chat !== mine) return connected.ok ? connected.value.leave() : undefined
  if (!connected.ok) return leave(mine, 'Failed to Connect')

  mine.room = connected.value
  const tracks = await conference.ownTracks(ostra.facingMode)
  if (!mine.room) return release(tracks)
  showMyself(mine, tracks)
  mine.room.join(tracks)
}

function release(tracks: OwnTrack[]): void {
  for (const track of tracks) track.release()
}

function showMyself(mine: Chat, tracks: OwnTrack[]): void {
  mine.tracks = tracks
  const picture = tracks.find(({ kind }) => kind === 'video')
  ostra.picture = picture && markRaw(picture)
  applyMute()
}

function applyMute(): void {
  const microphone = chat?.tracks.find(({ kind }) => kind === 'audio')
  microphone?.mute(ostra.muteMeStatus || ostra.remoteMuteMe)
}

export function toggleMuteMe(): void {
  ostra.muteMeStatus = !ostra.muteMeStatus
  applyMute()
}

const OTHER_SIDE: Record<Facing, Facing> = { user: 'environment', environment: 'user' }

/** If the other camera doesn't open, the driver keeps the present one. The office's mute ends with a switch. */
export async function switchCamera(): Promise<void> {
  const mine = chat
  if (!mine?.room || !ostra.picture) return
  const before = ostra.facingMode
  const sound = mine.tracks.filter(({ kind }) => kind === 'audio')
  Object.assign(ostra, { picture: undefined, remoteMuteMe: false })
  for (const facing of [OTHER_SIDE[before], before]) {
    const picture = await mine.room?.switchCamera(facing)
    if (!mine.room) return picture?.release()
    ostra.facingMode = facing
    if (picture) return showMyself(mine, [...sound, picture])
  }
  showMyself(mine, sound)
}

/** Ends the connection, and switches off camera and microphone. The call stays on the screen. */
function leave(mine: Chat, callStatus: CallStatus): void {
  const { room, tracks } = mine
  Object.assign(mine, { room: undefined, tracks: [] })
  Object.assign(ostra, { callStatus, picture: undefined, callers: [] })
  release(tracks)
  room?.leave()
}

/** The office has ended the call. Does nothing without a call. */
export function endChat(): void {
  if (!chat) return
  leave(chat, 'Disconnected')
  chat = undefined
  videoCall.isInChat = false
}

/** The driver ends the call. */
export function hangUp(): void {
  const ended = chat
  endChat()
  ended?.options.hungUp()
}

export const reconnect = () => chat && beginConferenceCall(chat.options)

const newsFor = (mine: Chat): RoomNews => ({
  track({ id, name }, track) {
    if (!mine.room || !name) return
    const known = ostra.callers.find(({ participant }) => participant === id)
    const caller = { ...known, participant: id, personID: Number(name), [track.kind]: markRaw(track) }
    // A person who comes back after a lost connection is a new participant, and may still be listed as the old one.
    const others = ostra.callers.filter(
      ({ participant, personID }) => participant !== id && personID !== caller.personID,
    )
    ostra.callers = [...others, caller]
    if (track.kind === 'video') ostra.callStatus = 'Connected'
  },

  audioLevel(id, level) {
    const caller = ostra.callers.find(({ participant }) => participant === id)
    if (!mine.room || !caller?.video) return
    mine.levels.set(caller.personID, Math.trunc(level * 100))
    ostra.talkingPeopleID = talkingPerson(mine.levels, ostra.talkingPeopleID)
  },

  property(name, value) {
    const [, order, personID] = /ostra(Mute|Kick)(\d+)/.exec(name) ?? []
    if (!mine.room || Number(personID) !== mine.options.personID) return
    const isOn = wholeOf(value) === 1
    if (order === 'Mute') {
      ostra.remoteMuteMe = isOn
      applyMute()
    } else if (isOn) endChat()
  },

  left(id) {
    const caller = ostra.callers.find(({ participant }) => participant === id)
    if (!mine.room || !caller) return
    mine.levels.delete(caller.personID)
    ostra.callers = ostra.callers.filter((other) => other !== caller)
    if (callersInSight().length === 0) ostra.callStatus = 'Disconnected'
  },

  lost() {
    if (mine.room) leave(mine, 'Disconnected')
  },
})
