// Papers that belong to a stop. They are fetched ahead, so that the driver can open them where there is no network.
import { md5 } from 'hash-wasm'
import { deviceLog } from '../../core/deviceLog.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { MINUTE } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { isLoopback } from '../hosts/carrierServers.ts'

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

type Folder = 'storage' | 'cache' | typeof TEMP_FILES

/** Where it goes, if it may: whoever writes the address must not reach another file, nor bring one that was changed on its way. */
function placeFor(address: string, folder: Folder, mark = ''): FilePath | undefined {
  const name = documentName(address)
  const isName = !/^\.{0,2}$/.test(name) && !/[\\\p{Cc}]/u.test(name)
  if (!isName || !URL.canParse(address)) return undefined
  const { protocol, host } = new URL(address)
  return protocol === 'https:' || isLoopback(host) ? `${folder}/${mark}${name}` : undefined
}

/** A package of the app itself: the phone would install it. */
const APP_PACKAGE = /^[vL]\d+\.apk$/i

/**
 * The paper of this address, fetched unless it is there. Undefined while it can't be had. The papers of two stops may bear one
 * name, and differ in their folder or behind the "?".
 */
export const checkForInvoiceFile = async (address: string) =>
  APP_PACKAGE.test(documentName(address))
    ? undefined
    : bringFile(address, placeFor(address, TEMP_FILES, `${await md5(address)}-`))

export const checkForAppPackage = (address: string) => bringFile(address, placeFor(address, TEMP_FILES))

/** As `checkForInvoiceFile`, for what the app itself uses. `force`: also where the phone has a file of that name. */
export function checkForFwFile(address: string, { force = false } = {}) {
  const file = placeFor(address, 'cache')
  return force ? download(address, file) : bringFile(address, file)
}

const bringFile = async (address: string, file: FilePath | undefined) =>
  file && (await phone.files.stat(file)).ok ? file : download(address, file)

const underWay = new Map<string, Promise<FilePath | undefined>>()

/** Into the folder, under the name that it has there. */
export const downloadInvoice = (address: string, folder: Folder) =>
  download(address, placeFor(address, folder))

/** Takes the place of an older file of that name once it is whole. However many ask meanwhile, it is fetched once. */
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

/** In another app. */
export async function openDocument(file: FilePath): Promise<boolean> {
  const ending = file.slice(file.lastIndexOf('.') + 1).toLowerCase()
  return (await phone.files.openInOtherApp(file, TYPES[ending] ?? 'application/octet-stream')).ok
}
