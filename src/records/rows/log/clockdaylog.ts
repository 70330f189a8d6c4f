/** The driver's day from its clock-in to its clock-out. */
export type ClockdaylogRow = {
  rowid: number
  /** Null until the server has given it one. */
  clockid: number | null
  clockin: number
  /** Null while it runs. */
  clockout: number | null
  clockinlatlon: string | null
  clockoutlatlon: string | null
  fld1: string | number | null
  fld2: string | number | null
  fld3: string | number | null
  fld4: string | number | null
  fld5: string | number | null
  /** Null until another driver takes the phone: then it says whose the day was. */
  peopleid: number | null
}
