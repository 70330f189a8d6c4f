/** A change of the route, made on the phone, on its way to the server. What a kind doesn't need is null. */
export type UnscheduledstopRow = {
  rowid: number
  /** N: a stop more, R: one less, U: due at another time, D: a location less on the carrier's list. */
  type: 'N' | 'R' | 'U' | 'D'
  jobid: number | null
  /** -1 for a location. */
  routeid: number | null
  /** When the stop is due, or when the change was made. */
  stoptime: number
  lat: number | null
  lon: number | null
  /** 1: the location goes. */
  fld1: number | null
  /** The stop's `RouteDetailID`. */
  fld2: number | null
  /** The stop's `WorkName`. */
  fld3: string | null
  /** The new time of day, "HH:MM:SS". */
  fld4: string | null
  /** When the row was written: its place in the queue, and by which the server knows it again. No other row has it. */
  fld5: number
  /** Whom it waits for, while another driver has the phone. */
  peopleid?: number | null
}
