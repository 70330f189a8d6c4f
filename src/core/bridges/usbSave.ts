import type { UsbDrive } from '../../platform/links/usbDrive.ts'
import { phone } from '../../platform/phone.ts'
import { refused, type Tried } from '../../platform/tried.ts'

type Answer<Value> = Promise<Tried<Value, 'failed'>>

const ask = async <Value>(question: (drive: UsbDrive) => Answer<Value>): Answer<Value> =>
  phone.usbDrive ? question(phone.usbDrive) : refused('failed', 'This phone writes to no USB drive')

export const initUsb = () => ask((drive) => drive.init())
export const usbSupported = () => ask((drive) => drive.isSupported())
export const dirList = () => ask((drive) => drive.list())
export const saveToUsb = (fileName: string, content: string) => ask((drive) => drive.save(fileName, content))
