import { reactive } from 'vue'
import { isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { getAssetIDFromName } from '../../config/lookups/assets.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { makeAsset, uploadNewAssets } from '../../jobs/made/upload/assetUpload.ts'
import { type TRAILER, TRUCK } from '../../records/carrier/referenceLists.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import './texts.ts'

type AssetType = typeof TRUCK | typeof TRAILER

export type NewAssetOptions = {
  /** What the opener looks for. */
  newAssetType?: AssetType
  /** Hears its id when the page closes; undefined when the driver has made no such vehicle. */
  saveAssetName?: (newAssetID?: number) => void
}

/** A truck or trailer that the carrier doesn't list yet. */
export function openNewAsset({ newAssetType, saveAssetName }: NewAssetOptions) {
  const form = reactive({
    newAssetName: '',
    newAssetType: newAssetType ?? (isPassengerCarrying() ? TRUCK : undefined),
    newAssetMake: '',
    newAssetModel: '',
    newAssetYear: '',
    newAssetInfo: '',
  })
  const page = reactive({ busy: false })
  let newAssetID: number | undefined
  void getAssetList()

  /** Both ways out: a vehicle that is named is stored, else the driver is asked. */
  async function exitAssets(): Promise<void> {
    if (page.busy || vehicleInMotion()) return
    page.busy = true
    try {
      if (await isDone()) await closePage('newasset')
    } finally {
      page.busy = false
    }
  }

  async function isDone(): Promise<boolean> {
    const name = form.newAssetName.trim()
    if (name && getAssetIDFromName(name) !== -1) {
      if (!(await cancels('That Asset Name already exists. Do you want to Cancel?', 'ASSET EXISTS')))
        return false
      void saveEldEdits(`Creating new asset named ${name}`, { type: AUDIT_NOTE })
      return true
    }
    if (name && form.newAssetType) return saveNewAsset(name, form.newAssetType)
    return cancels('You must provide an asset name. Do you want to Cancel?', 'MISSING ASSET')
  }

  async function cancels(question: string, title: string): Promise<boolean> {
    if ((await confirmMessage(question, title, ['Cancel', 'Back'])) !== 1) return false
    showToast('New Asset was not saved.', 'long', 'center')
    return true
  }

  async function saveNewAsset(assetname: string, assettype: AssetType): Promise<boolean> {
    const id = await makeAsset({
      assetname,
      assettype,
      assetmake: form.newAssetMake,
      assetmodel: form.newAssetModel,
      assetyear: form.newAssetYear,
      assetinfo: form.newAssetInfo,
    })
    if (id === undefined) {
      await showMessage(text('newAsset.notStored'))
      return false
    }
    if (assettype === (newAssetType ?? assettype)) newAssetID = id
    void storeJobState()
    void uploadNewAssets()
    showToast('New Asset Saved.', 'long', 'center')
    return true
  }

  return {
    form,
    page,
    exitAssets,
    /** When the page has left the screen. */
    close: () => saveAssetName?.(newAssetID),
  }
}
