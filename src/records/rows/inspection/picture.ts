/** A photo with what was drawn and said on it, and what of that the server has. */
export type PictureRow = {
  rowid: number
  jobid: number | null
  scheduleid: number | null
  routedetailid: number | null
  pictime: number
  mainpicid: string | number | null
  mainpic: string
  annotatepic: string | null
  audiofile: string | null
  mainpicuploaded: 'Y' | 'N'
  annotatepicuploaded: 'Y' | 'N'
  audiofileuploaded: 'Y' | 'N'
  lastupload: string | null
  /** Null until another driver takes the phone: then it says whose it is. */
  peopleid: number | null
}
