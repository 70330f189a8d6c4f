import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { phone } from '../../platform/phone.ts'

export const cameraAccess = record(() => ({ cameraReady: true }))

/** Other systems ask the driver themselves when the camera is first used. */
const isAndroid = async () => (await phone.device.details()).platform === 'Android'

/** Finds out whether the camera may be used, without asking the driver, and asks for the microphone. */
export async function prepareCamera(): Promise<void> {
  if (!phone.media || !(await isAndroid())) return
  cameraAccess.cameraReady = await phone.media.mayUseCamera()
  await phone.media.askForMicrophone()
}

export async function testCamera(): Promise<void> {
  await prepareCamera()
  if (cameraAccess.cameraReady || !phone.media) return
  const message =
    'Initializing the camera. You will now be prompted, please tap ALLOW. The App may restart as part of the initialization process.'
  await showMessage(message, 'INITIALIZE CAMERA', 'Initialize')
  cameraAccess.cameraReady = await phone.media.askForCamera()
}
