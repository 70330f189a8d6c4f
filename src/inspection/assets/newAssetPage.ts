import { reactive } from 'vue'
import { isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { getAssetIDFromName } from '../../config/lookups/assets.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { openForm, refusalTexts } from '../../engine/motion/formPage.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { makeAsset, uploadNewAssets } from '../../jobs/made/upload/assetUpload.ts'
import { type TRAILER, TRUCK } from '../../records/carrier/referenceLists.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'

type AssetType = typeof TRUCK | typeof TRAILER

const NOT_STORED = 'The phone could not store it. Nothing is lost: please free some space and save it again.'
const ENTRIES = ['newAssetName', 'newAssetMake', 'newAssetModel', 'newAssetYear', 'newAssetInfo'] as const

export type NewAssetOptions = {
  newAssetType?: AssetType
  /** Called when the page closes, with the id of the new vehicle; undefined if the driver has made none. */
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
  let newAssetID: number | undefined
  void getAssetList()

  const missingItems = () =>
    refusalTexts({
      name:
        (!form.newAssetName.trim() && 'Please give it a name.') ||
        (getAssetIDFromName(form.newAssetName.trim()) !== -1 && 'There is one of this name already.'),
      type: !form.newAssetType && 'Missing Asset Type selection',
    })

  async function saveNewAsset(): Promise<boolean> {
    const { newAssetType: assettype } = form
    if (!assettype || mustWait()) return false
    const id = await makeAsset({
      assetname: form.newAssetName.trim(),
      assettype,
      assetmake: form.newAssetMake,
      assetmodel: form.newAssetModel,
      assetyear: form.newAssetYear,
      assetinfo: form.newAssetInfo,
    })
    if (id === undefined) {
      await showMessage(NOT_STORED, 'NOT STORED', 'Ok')
      return false
    }
    // Whoever asked for a trailer can't use a truck.
    if (assettype === (newAssetType ?? assettype)) newAssetID = id
    void storeJobState()
    void uploadNewAssets()
    showToast('New Asset Saved.', 'long', 'center')
    return true
  }

  return {
    ...openForm({
      name: 'newasset',
      form,
      entries: ENTRIES,
      about: () => newAssetType,
      missing: missingItems,
      save: saveNewAsset,
    }),
    form,
    /** To be called when the page has left the screen. */
    close: () => saveAssetName?.(newAssetID),
  }
}
