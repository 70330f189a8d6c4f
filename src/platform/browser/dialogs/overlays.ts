/** Apart from the rest, so that the start of the app doesn't wait for them. */
import './dialogs.css'

export { actionSheetController, alertController, modalController, toastController } from '@ionic/vue'
