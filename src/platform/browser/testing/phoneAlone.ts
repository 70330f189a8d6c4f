import { IonApp, IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import { createApp, h } from 'vue'
import '../../../theme.css'
import type { Phone } from '../../phone.ts'
import { browserPhone } from '../browserPhone.ts'
import { withEquipment } from '../equipment.ts'
import { browserDatabases } from '../storage/databases.ts'

/** The phone alone, for tests that run in a real browser. */
createApp({ render: () => h(IonApp) })
  .use(IonicVue, { mode: 'md' })
  .mount('body')

declare global {
  var phone: Phone
}
globalThis.phone = withEquipment(browserPhone(browserDatabases()))
