import { getPeopleID } from '../../config/signIn.ts'
import type { Signature } from '../../core/screen/signature.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { OF_LOG_DAY, OF_VEHICLE } from '../../records/rows/inspection/signature.ts'

type Signed = Pick<Signature, 'filePath' | 'sigJobContact'> & {
  sigtype: typeof OF_LOG_DAY | typeof OF_VEHICLE
  signedAt: number
  /** The time of the signed vehicle record, or the signed log day. */
  rectime: number
}

export const insertSignature = ({ sigtype, rectime, signedAt, filePath, sigJobContact }: Signed): Statement =>
  insertInto('signature', {
    sigtype,
    rectime,
    peopleid: getPeopleID(),
    timesigned: signedAt,
    pictime: signedAt,
    signlat: lastPosition.lat,
    signlon: lastPosition.lon,
    filepath: filePath,
    jobcontact: sigJobContact,
    status: 'N',
  })
