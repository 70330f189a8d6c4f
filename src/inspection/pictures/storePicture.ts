import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { insertInto } from '../../platform/storage/database.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { PictureRow } from '../../records/rows/inspection/picture.ts'
import { ON_PHOTO, type SignatureRow } from '../../records/rows/inspection/signature.ts'
import { carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'

export type PhotographedStop = Pick<RouteItem, 'JobID' | 'ScheduleID' | 'RouteDetailID'>

/** A photo whose files are all written. */
export type Picture = {
  pictime: number
  stop?: PhotographedStop
  mainpic: string
  annotatepic: string
  audiofile: string
  signature?: { filepath: string; jobcontact: string; sigx: number; sigy: number }
}

const NONE = -1

/** Stores the rows of a photo and of its signature, all or none. False if the phone couldn't. */
export async function storePicture(picture: Picture): Promise<boolean> {
  // A stop that was made on the phone may have got the carrier's id while the camera was open.
  const carriersID = carriersIDIn(await carriersIDs())
  const { stop } = picture
  const routedetailid = carriersID(stop?.RouteDetailID ?? NONE)
  const photo: Omit<PictureRow, 'rowid' | 'mainpicid' | 'lastupload'> = {
    peopleid: getPeopleID(),
    jobid: carriersID(stop?.JobID ?? NONE),
    scheduleid: stop?.ScheduleID ?? NONE,
    routedetailid,
    pictime: picture.pictime,
    mainpic: picture.mainpic,
    annotatepic: picture.annotatepic,
    audiofile: picture.audiofile,
    mainpicuploaded: 'N',
    annotatepicuploaded: picture.annotatepic ? 'N' : 'Y',
    audiofileuploaded: picture.audiofile ? 'N' : 'Y',
  }
  const signature: Partial<SignatureRow> = {
    ...picture.signature,
    peopleid: getPeopleID(),
    routedetailid,
    sigtype: ON_PHOTO,
    timesigned: Date.now(),
    pictime: picture.pictime,
    signlat: lastPosition.lat,
    signlon: lastPosition.lon,
    status: 'N',
  }
  const rows = [
    insertInto('picture', photo),
    ...(picture.signature ? [insertInto('signature', signature)] : []),
  ]
  return (await db.transact(rows)).ok
}
