/** A setting. A key may have several rows: the last one counts. */
export type SettingsRow = {
  rowid: number
  cfgid: string
  value: string | number | null
}
