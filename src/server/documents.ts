// Papers that belong to a stop. They are fetched ahead, so that the driver can open them where there is no network.
import { deviceLog } from '../core/deviceLog.ts'
import { TEMP_FILES } from '../core/screen/tempFiles.ts'
import { MINUTE } from '../core/units.ts'
import { phone } from '../platform/phone.ts'
import type { FilePath } from '../platform/storage/files.ts'

/** What another app may be shown. Of anything else the phone only knows that it is a file: a page would run in ours. */
const TYPES: Record<string, string> = {
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  txt: 'text/plain',
}

/** The last part of its address. */
export const documentName = (address: string): string => address.replace(/[?#].*$/, '').replace(/^.*\//, '')

const underWay = new Map<string, Promise<FilePath | undefined>>()

/** The file of this address, fetched unless it is there. Undefined while it can't be had. */
export const checkForInvoiceFile = (address: string) => bringFile(address, TEMP_FILES)

/** As `checkForInvoiceFile`, for what the app itself uses. `force`: also where the phone has a file of that name. */
export const checkForFwFile = (address: string, { force = false } = {}) => bringFile(address, 'cache', force)

async function bringFile(
  address: string,
  folder: 'cache' | typeof TEMP_FILES,
  force = false,
): Promise<FilePath | undefined> {
  const name = documentName(address)
  if (!name || /^\.+$/.test(name)) return undefined
  const file: FilePath = `${folder}/${name}`
  if (!force && (await phone.files.stat(file)).ok) return file

  const fetching = underWay.get(file) ?? fetchFile(address, file).finally(() => underWay.delete(file))
  underWay.set(file, fetching)
  return fetching
}

async function fetchFile(address: string, file: FilePath): Promise<FilePath | undefined> {
  const fetched = await phone.http.download(address, file, 5 * MINUTE)
  deviceLog(fetched.ok ? `File ${file} has been downloaded` : `download error ${fetched.why}: ${address}`)
  return fetched.ok ? file : undefined
}

/** In another app. */
export async function openDocument(file: FilePath): Promise<boolean> {
  const ending = file.slice(file.lastIndexOf('.') + 1).toLowerCase()
  return (await phone.files.openInOtherApp(file, TYPES[ending] ?? 'application/octet-stream')).ok
}
