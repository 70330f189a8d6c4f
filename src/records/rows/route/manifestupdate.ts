/** A past day's manifest on its way to the server. */
export type ManifestupdateRow = {
  rowid: number
  peopleid: number
  routeid: number
  tractorid: number | null
  trucklicense: string | null
  trailerid: number | null
  shippingdoc: string | null
  trucknumber: string | null
  startodometeraobrd: number | null
  endodometeraobrd: number | null
  ltetrailernum: string | null
  codrivername: string | null
  codriverid: string | null
}
