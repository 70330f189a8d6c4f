import { setConfigSettingsStr } from '../../../config/settings.ts'
import { record } from '../../../core/record.ts'
import { firmware } from '../../../records/engine/firmware.ts'
import { textOf, wholeOf } from '../../../server/fields.ts'
import { checkForFwFile } from '../../../server/files/documents.ts'
import { getFirmwareServer } from '../../../server/hosts/addresses.ts'
import type { Reply } from '../../../server/request.ts'

const images = record(() => ({ areRenewed: false }))

/** Notes which firmware the engine devices are to run, and fetches the images. The links send them to the devices. */
export function takeFirmwareTargets(reply: Reply): void {
  const targets = {
    UPDATE_FW: textOf(reply.UPDATE_FW),
    UPDATE_FW2: textOf(reply.UPDATE_FW2),
    UPDATE_FW5: textOf(reply.UPDATE_FW5),
  }
  const isNews = Object.entries(targets).some(
    ([name, version]) => firmware[name as keyof typeof targets] !== version,
  )
  // A new target is tried at once, and not only when the old one would have been tried again.
  if (isNews && !firmware.updateBegunAt) firmware.lastUpdateBegunAt = 0
  Object.assign(firmware, targets, { DEFAULT_FW: textOf(reply.DEFAULT_FW) })
  if (reply.UseBLEFWUpdate !== undefined && reply.UseBLEFWUpdate !== null)
    void setConfigSettingsStr('USE_BLE_FW_UPDATE', wholeOf(reply.UseBLEFWUpdate))
  fetchImages(targets)
}

function fetchImages({ UPDATE_FW, UPDATE_FW2, UPDATE_FW5 }: Record<string, string>): void {
  const fetchImage = (image: string, options?: { force: boolean }) =>
    void checkForFwFile(`${getFirmwareServer()}/app/docs/firmware/${image}`, options)
  // Once a run, the images are fetched anew: one may have been mended under its old name.
  const force = !images.areRenewed
  images.areRenewed = true

  if (UPDATE_FW) for (const user of ['user1', 'user2']) fetchImage(`${UPDATE_FW}.${user}.2048.new.3.bin`)
  if (UPDATE_FW2) fetchImage(`ELDv2-${UPDATE_FW2}.bin`, { force })
  if (UPDATE_FW5) fetchImage(`ELDv5-${UPDATE_FW5}.bin`, { force })
}
