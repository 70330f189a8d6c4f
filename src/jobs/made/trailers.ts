import { sameText } from '../../config/lookups/names.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { turns } from '../../platform/turns.ts'
import { type Asset, JUST_MADE, referenceLists, TRAILER } from '../../records/carrier/referenceLists.ts'
import { carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'
import { makeAsset, uploadNewAssets } from './upload/assetUpload.ts'

/** How long a driver who saves his manifest waits for the carrier's id of a new trailer. A later id gets there by itself. */
const LONGEST_WAIT = 5 * SECOND

/** One after the other, so that a trailer that is named twice is made once. */
const inTurn = turns()

/**
 * The ids of the trailers in a text like "T12, T14". A name that the carrier doesn't know becomes a new trailer. Undefined if the
 * phone couldn't store one.
 */
export const storeTrailer = (names: string): Promise<number[] | undefined> => inTurn(() => store(names))

async function store(names: string): Promise<number[] | undefined> {
  const known = trailerNamed(names)
  if (known) return [known.ID]

  const parts = names.split(',').map((part) => part.trim())
  const wanted = parts.filter((name) => name !== '')
  const isAnyNew = !wanted.every(trailerNamed)
  for (const name of wanted) if (!trailerNamed(name)) await makeTrailer(name)
  const trailers = wanted.flatMap((name) => trailerNamed(name)?.ID ?? [])
  if (trailers.length < wanted.length) return undefined
  if (isAnyNew) await Promise.race([uploadNewAssets(), wait(LONGEST_WAIT)])

  return trailers.map(carriersIDIn(await carriersIDs()))
}

/** A trailer by its name, as the carrier writes it or as the pages show it. A truck of the same name is no match. */
export const trailerNamed = (name: string): Asset | undefined =>
  referenceLists.assetList.findLast(
    ({ AN, AT }) =>
      (AT === TRAILER || AT === JUST_MADE) && [AN, cleanReason(AN)].some((known) => sameText(known, name)),
  )

const makeTrailer = (assetname: string) =>
  makeAsset({ assetname, assetmake: '', assetmodel: '', assetyear: '', assetinfo: '', assettype: TRAILER })
