export type FirmwareRow = {
  rowid: number
  devicetype: string | number
  fwtype: string | number
  version: string | number
  hex: string
}
