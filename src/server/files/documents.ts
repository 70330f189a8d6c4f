// Documents of the carrier, as an invoice for a stop. They are fetched ahead, so that the driver can open them without a network.
import { md5 } from 'hash-wasm'
import { deviceLog } from '../../core/deviceLog.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { MINUTE } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { isLoopback } from '../hosts/addresses.ts'

/** Only these are opened as what they are. Anything else is handed over as a plain file: a web page, for example, would run code. */
const TYPES: Record<string, string> = {
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  txt: 'text/plain',
}

/** The last part of the address: "bill.pdf" of "https://eld.vexaeld.example/app/docs/4711/bill.pdf?stop=4". */
export const documentName = (address: string): string => address.replace(/[?#].*$/, '').replace(/^.*\//, '')

type Folder = 'storage' | 'cache' | typeof TEMP_FILES

/**
 * The file in which a document is stored. Undefined if its name could lead to another folder, or if it would come over plain http, where
 * anybody on the way could change it.
 */
function placeFor(address: string, folder: Folder, mark = ''): FilePath | undefined {
  const name = documentName(address)
  const isName = !/^\.{0,2}$/.test(name) && !/[\\\p{Cc}]/u.test(name)
  if (!isName || !URL.canParse(address)) return undefined
  const { protocol, host } = new URL(address)
  return protocol === 'https:' || isLoopback(host) ? `${folder}/${mark}${name}` : undefined
}

/** The name of an installation package of the app itself, which must never come as a document. */
const APP_PACKAGE = /^[vL]\d+\.apk$/i

/**
 * Fetches the document, unless the phone has it already. Undefined if it can't be had. Two stops may each have a "bill.pdf" at addresses of
 * their own, so the stored name begins with a mark that is made from the address.
 */
export const checkForInvoiceFile = async (address: string) =>
  APP_PACKAGE.test(documentName(address))
    ? undefined
    : bringFile(address, placeFor(address, TEMP_FILES, `${await md5(address)}-`))

export const checkForAppPackage = (address: string) => bringFile(address, placeFor(address, TEMP_FILES))

/** Like `checkForInvoiceFile`, for files that the app itself uses. `force` fetches the file even if the phone has one of that name. */
export function checkForFwFile(address: string, { force = false } = {}) {
  const file = placeFor(address, 'cache')
  return force ? download(address, file) : bringFile(address, file)
}

const bringFile = async (address: string, file: FilePath | undefined) =>
  file && (await phone.files.stat(file)).ok ? file : download(address, file)

const underWay = new Map<string, Promise<FilePath | undefined>>()

/** Fetches the document into the folder, under the name in its address. */
export const downloadInvoice = (address: string, folder: Folder) =>
  download(address, placeFor(address, folder))

/** Replaces an older file when all of the new one is there. Calls for the same file meanwhile share the download. */
async function download(address: string, file: FilePath | undefined): Promise<FilePath | undefined> {
  if (!file) return undefined
  const fetching = underWay.get(file) ?? fetchFile(address, file).finally(() => underWay.delete(file))
  underWay.set(file, fetching)
  return fetching
}

async function fetchFile(address: string, file: FilePath): Promise<FilePath | undefined> {
  const fetched = await phone.http.download(address, file, 5 * MINUTE)
  if (fetched.ok) {
    deviceLog(`File ${file} has been downloaded`)
    return file
  }
  deviceLog(`download error source ${address}`)
  deviceLog(`download error target ${file}`)
  deviceLog(`upload error code: ${fetched.status || fetched.why}`)
  return undefined
}

/** Shows the document in another app. False if none can show it. */
export async function openDocument(file: FilePath): Promise<boolean> {
  const ending = file.slice(file.lastIndexOf('.') + 1).toLowerCase()
  return (await phone.files.openInOtherApp(file, TYPES[ending] ?? 'application/octet-stream')).ok
}
