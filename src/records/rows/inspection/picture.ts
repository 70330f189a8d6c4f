import type { DriversRow } from '../driversRow.ts'

/** A photo, with what the driver drew on it and said to it, and which of these the server has. */
export type PictureRow = DriversRow & {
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
  /** Where it was taken. Null in rows of earlier versions. */
  lat: number | null
  lon: number | null
}
