import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import type { Moment } from '../../location/moment.ts'
import { insertInto } from '../../platform/storage/database.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import type { PictureRow } from '../../records/rows/inspection/picture.ts'
import { ON_PHOTO, type SignatureRow } from '../../records/rows/inspection/signature.ts'
import { carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'

/** A photo whose files are all written. */
export type Picture = {
  pictime: number
  made: Moment
  stop?: Pick<RouteItem, 'RouteDetailID' | 'JobID' | 'ScheduleID'>
  mainpic: string
  annotatepic: string
  audiofile: string
  signature?: { filepath: string; jobcontact: string; sigx: number; sigy: number; made: Moment }
}

export const NO_STOP = -1

/** Stores the rows of a photo and of its signature, all or none. False if the phone couldn't. */
export async function storePicture(picture: Picture): Promise<boolean> {
  // A stop that was made on the phone may have got the carrier's id while the camera was open.
  const carriersID = carriersIDIn(await carriersIDs())
  const { made, stop, signature, ...files } = picture
  const routedetailid = carriersID(stop?.RouteDetailID ?? NO_STOP)
  const photo: Omit<PictureRow, 'rowid' | 'mainpicid' | 'lastupload'> = {
    ...files,
    peopleid: getPeopleID(),
    jobid: carriersID(stop?.JobID ?? NO_STOP),
    scheduleid: stop?.ScheduleID ?? NO_STOP,
    routedetailid,
    mainpicuploaded: 'N',
    annotatepicuploaded: files.annotatepic ? 'N' : 'Y',
    audiofileuploaded: files.audiofile ? 'N' : 'Y',
    lat: made.lat,
    lon: made.lon,
  }
  const rows = [insertInto('picture', photo)]
  if (signature) {
    const { made, ...given } = signature
    const signed: Partial<SignatureRow> = {
      ...given,
      peopleid: getPeopleID(),
      routedetailid,
      sigtype: ON_PHOTO,
      timesigned: made.at,
      pictime: files.pictime,
      signlat: made.lat,
      signlon: made.lon,
      status: 'N',
    }
    rows.push(insertInto('signature', signed))
  }
  return (await db.transact(rows)).ok
}
