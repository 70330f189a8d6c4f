// What the pages for fuel, repairs and mended defects have in common: a picture, the signature, and the ways out.
import { reactive } from 'vue'
import { closePage, pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import { getLanguageStr } from '../../i18n/language.ts'
import { routeData } from '../../records/route/routeData.ts'
import { signVehicleRecord } from '../record/vehicleSignature.ts'

type Ways = {
  /** Of the page. */
  name: 'assets' | 'fieldmaint' | 'fieldmaint2'
  /** The record's time, to which pictures and signature belong. */
  time: number
  /** The name of who signs, as the page has it at that moment. */
  signer?: () => string
  /** Whether the page may close: the record is stored, or the driver has given it up. */
  save: () => Promise<boolean>
  /** Asks the driver where he would lose what he has entered. */
  mayCancel?: () => Promise<boolean>
  /** When the driver leaves without storing anything. */
  cancelled?: () => void
}

export function openRecordPage({ name, time, signer, save, mayCancel, cancelled }: Ways) {
  const page = reactive({ signatureAdded: false, savingIt: false, numPics: 0 })
  Object.assign(routeData, { sigPicTime: 0, PictureID: '' })

  const takePicture = () =>
    pushPage('camera', {
      itemIndex: -1,
      dVIRPic: true,
      picTime: time,
      pictureSaved: () => page.numPics++,
    })

  async function sign(): Promise<void> {
    if (await signVehicleRecord(time, signer?.().trim())) page.signatureAdded = true
  }

  async function exit(): Promise<void> {
    if (page.savingIt || vehicleInMotion()) return
    page.savingIt = true
    try {
      if (await save()) await closePage(name)
    } finally {
      page.savingIt = false
    }
  }

  async function cancel(): Promise<void> {
    if (page.savingIt || (mayCancel && !(await mayCancel()))) return
    cancelled?.()
    await closePage(name)
  }

  return { page, takePicture, sign, exit, cancel }
}

/** Tells the driver what he still has to fill in. */
export async function tellMissing(heading: string, missing: string[]): Promise<void> {
  const lines = missing.map((item) => `\n${getLanguageStr(item)}`).join('')
  await confirmMessage(`${getLanguageStr(heading)}\n${lines}`, 'MISSING FIELDS', ['Back'])
}
