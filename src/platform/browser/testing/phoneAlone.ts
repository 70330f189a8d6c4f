import '../../../theme.css'
import type { Phone } from '../../phone.ts'
import { browserPhone } from '../browserPhone.ts'
import { withEquipment } from '../equipment.ts'
import { browserDatabases } from '../storage/databases.ts'

/** The phone alone, for tests that run in a real browser. */
declare global {
  var phone: Phone
}
globalThis.phone = withEquipment(browserPhone(browserDatabases()))
