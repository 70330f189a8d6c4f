import { setFobIDForAssetID } from '../../config/lookups/assets.ts'
import { configNumber } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { routeData } from '../../records/route/routeData.ts'

const NO_LINK =
  'There is currently no link to the ECM.<br><br>Section 4.6.1.2 titled "Engine Synchronization Compliance Monitoring" of the CCMTA/CCATM - Technical Standard for Electronic Logging Devices states,'
const STANDARD =
  '"At the beginning of a new period when the ELD is operated without a link to the engine ECM, the ELD must prompt the driver to acknowledge and confirm that no link to the engine ECM may have an impact on data recording and compliance to current HOS regulations."'

/** A driver who begins without a link to the engine must confirm that he knows it. Canada wants that, and some carriers. */
export async function checkForEngineLink(): Promise<void> {
  if (engineHeard() === 'talks' || !(build.canadaSpecific || configNumber('CHECK_FOR_ENGINE_LINK') === 1))
    return
  const { button } = await raisePrompt({
    title: 'NO ENGINE LINK',
    msg: `${NO_LINK}<br><br>${STANDARD}`,
    buttons: ['I Understand'],
  }).answer
  if (button === 0) return
  await saveEldEdits('Driver confirmed there is currently no link to the ECM at the start of the period', {
    type: AUDIT_NOTE,
    eventDetails: `${NO_LINK} ${STANDARD}`,
  })
}

/** Ends the pairing of truck and device. The carrier hears of it with the next request for jobs. False if the driver says no. */
export async function unpairTruck(): Promise<boolean> {
  const question = 'Are you sure you want to Unpair this truck from the plugin?'
  if ((await confirmMessage(question, 'UNPAIR PLUGIN', ['Yes', 'No'])) !== 1) return false
  Object.assign(pairingReport, { fobIDAssign: '-1', fobIDTruck: routeData.routeTractorID })
  setFobIDForAssetID(routeData.routeTractorID, '')
  void storeJobState()
  return true
}
