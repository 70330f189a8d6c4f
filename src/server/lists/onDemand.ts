// Requests that a page makes when it opens.
import { configText, storeSettings } from '../../config/settings.ts'
import {
  GET_DOT_INSPECTION_UNLOCK_CODE,
  GET_MOBILE_VIDEOS,
  GET_PREVIOUS_ASSET_INSPECTIONS,
} from '../../core/commands.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { listOf, objectOf, textOf } from '../fields.ts'
import { chooseServers } from '../hosts/serverChoice.ts'
import { isUnreached, type Reply, request } from '../request.ts'
import { knownNow, settle } from '../settings/settle.ts'

export type TrainingVideo = { vidLink: string; description: string }

export type PreviousInspection = {
  /** Text with markup. */
  InspectComments: string
  defects: unknown[]
}

/** Fetches the code that ends the officer's view, and stores it in the settings. */
export async function getDOTInspectionUnlockCode(): Promise<void> {
  const whenAsked = knownNow()
  const reply = await askHere(GET_DOT_INSPECTION_UNLOCK_CODE, {})
  const sent = reply?.DOT_INSPECT_UNLOCK_CODE
  if (sent === undefined || sent === null) return
  const code = textOf(sent)
  // A carrier without a code of its own sends zeros.
  const isNone = code.trim() !== '' && Number(code.replaceAll(' ', '')) === 0
  const word = { DOT_INSPECT_UNLOCK_CODE: isNone ? configText('DEFAULT_UNLOCK_CODE') : code }
  await storeSettings(settle(word, knownNow(), whenAsked))
}

/** Undefined if the server couldn't be asked. */
export async function getMobileVideos(): Promise<TrainingVideo[] | undefined> {
  if (!checkConnection()) return undefined
  const reply = await request(GET_MOBILE_VIDEOS, {})
  return reply.ok ? listOf(reply.value.TRAINING_VIDEOS).map(objectOf).map(videoOf) : undefined
}

const videoOf = ({ VidLink, Description }: Reply) => ({
  vidLink: textOf(VidLink),
  description: textOf(Description),
})

/** The inspections of a truck or trailer since `startDate`. Empty if the server couldn't be asked. */
export async function getPreviousAssetInspections(
  assetID: number,
  startDate: number,
): Promise<PreviousInspection[]> {
  const asked = { ASSETID: assetID, STARTDATE: startDate }
  const reply = await askHere(GET_PREVIOUS_ASSET_INSPECTIONS, asked)
  return listOf(reply?.PreviousInsp)
    .map(objectOf)
    .map((sent) => ({ InspectComments: textOf(sent.InspectComments), defects: listOf(sent.defects) }))
}

/** Asks the server, and tells it the phone's position. If there is no answer, another server is chosen for the next request. */
async function askHere(command: number, fields: Reply): Promise<Reply | undefined> {
  if (!checkConnection()) return undefined
  const reply = await request(command, { LAT: lastPosition.lat, LON: lastPosition.lon, ...fields })
  if (reply.ok) return reply.value
  if (isUnreached(reply.why)) void chooseServers()
  return undefined
}
