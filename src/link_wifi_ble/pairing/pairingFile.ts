import { deviceLog } from '../../core/deviceLog.ts'
import { wholeNumber } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { type TabletPair, tabletPair } from '../../records/engine/tabletPair.ts'

type Pairing = Omit<TabletPair, 'loaded'>

const FILE = 'storage/tabletpair.dat'
/** Android only. This copy is still there after the app was removed. */
const COPY: FilePath = 'shared/tabletpair.dat'
const UNPAIRED: Pairing = {
  fobID: '',
  assetID: 0,
  pluginType: '',
  pingMinutes: 0,
  companyID: 0,
  connectLoggedOut: 0,
}

/** In the order of the file. */
const FIELDS = ['fobID', 'assetID', 'pluginType', 'pingMinutes', 'companyID', 'connectLoggedOut'] as const
export const pairingLine = (pairing: Pairing) => FIELDS.map((name) => pairing[name]).join()

export function parsePairing(line: string): Pairing | undefined {
  const fields = line.split(',')
  if (fields.length < 6) return undefined
  const [fobID, , type] = fields
  const [, assetID, , pingMinutes, companyID, connectLoggedOut] = fields.map(
    (field) => wholeNumber(field) ?? 0,
  )
  const pluginType = type === 'V2' || type === 'S' ? type : ''
  return { fobID, assetID, pluginType, pingMinutes, companyID, connectLoggedOut }
}

export async function loadTabletPair(): Promise<void> {
  const line = (await textOf(FILE)) || (await broughtBack())
  const pairing = parsePairing(line)
  if (pairing?.assetID === 0) await removeTabletPair()
  else Object.assign(tabletPair, pairing)
  tabletPair.loaded = line !== ''
}

const textOf = async (file: FilePath) => {
  const read = await phone.files.readText(file)
  return read.ok ? read.value : ''
}

/** After the app was installed anew, the copy tells which truck the tablet is paired to. */
async function broughtBack(): Promise<string> {
  const line = await textOf(COPY)
  if (line) await phone.files.write(FILE, line)
  return line
}

/** Writes the file only. Call `loadTabletPair` afterwards: until then the old pairing counts. */
export async function saveTabletPairFile(line: string): Promise<boolean> {
  deviceLog('saveTabletPairFile: file system open: tabletpair.dat', 'always')
  const written = await phone.files.write(FILE, line)
  if (written.ok) void backupTabletPair()
  return written.ok
}

async function backupTabletPair(): Promise<void> {
  const copied = await phone.files.copy(FILE, COPY)
  deviceLog(copied.ok ? 'Copied to new hosbackup' : `Failed Copy tabletpair, ${copied.why}`)
}

export function changeTabletPair(news: Partial<Pairing>): Promise<boolean> {
  Object.assign(tabletPair, news)
  return saveTabletPairFile(pairingLine(tabletPair))
}

/**
 * Takes the company's settings for tablets that its administrator pairs. This tablet's file changes only if he pairs it.
 */
export function takeFinderLogin(): void {
  const { pingMinutes, companyID, connectLoggedOut } = finderLogin
  Object.assign(tabletPair, { pingMinutes, companyID, ...(connectLoggedOut ? { connectLoggedOut } : {}) })
}

export async function removeTabletPair(): Promise<void> {
  Object.assign(tabletPair, UNPAIRED, { loaded: false })
  void phone.files.remove(COPY)
  await phone.files.remove(FILE)
}
