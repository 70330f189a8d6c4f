/** A numbered ELD event. */
export type SeqeventRow = {
  id: number
  peopleid: number
  eldid: string
  seqnum: number
  eventtime: number
  lat: string
  lon: string
  eventtype: number
  /** Fields joined by "|". */
  eventrec: string
  uploaded: number
}
