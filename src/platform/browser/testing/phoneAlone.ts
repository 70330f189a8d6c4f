import '../../../theme.css'
import type { Phone } from '../../phone.ts'
import { browserPhone } from '../browserPhone.ts'
import { withEquipment } from '../equipment.ts'
import { browserDatabases } from '../storage/databases.ts'

/** A page with the phone's facilities but without the app, for tests in a real browser. */
declare global {
  var phone: Phone
}
globalThis.phone = withEquipment(browserPhone(browserDatabases()))
