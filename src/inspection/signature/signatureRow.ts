import { getPeopleID } from '../../config/signIn.ts'
import type { Signature } from '../../core/screen/signature.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { OF_LOG_DAY, OF_VEHICLE } from '../../records/rows/inspection/signature.ts'

type Signed = Pick<Signature, 'filePath' | 'sigJobContact'> & {
  sigtype: typeof OF_LOG_DAY | typeof OF_VEHICLE
  signedAt: number
  /** The time of the signed vehicle record, or the signed log day. */
  rectime: number
}

export const insertSignature = ({
  sigtype,
  signedAt,
  rectime,
  filePath,
  sigJobContact,
}: Signed): Statement => ({
  sql: `INSERT INTO signature
    (sigtype, timesigned, pictime, signlat, signlon, filepath, status, jobcontact, rectime, peopleid)
    VALUES (?1, ?2, ?2, ?3, ?4, ?5, 'N', ?6, ?7, ?8)`,
  values: [
    sigtype,
    signedAt,
    lastPosition.lat,
    lastPosition.lon,
    filePath,
    sigJobContact,
    rectime,
    getPeopleID(),
  ],
})
