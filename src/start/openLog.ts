import { openKVDDatabase } from '../config/db.ts'
import { createTables } from '../config/schema.ts'
import { modalShowMessage } from '../core/screen/prompt.ts'
import { phone } from '../platform/phone.ts'

/** False when the database can't be used: the driver was told, and the app starts anew when the driver says so. */
export async function openLog(): Promise<boolean> {
  const opened = await openKVDDatabase()
  const ready = opened.ok ? await createTables() : opened
  if (ready.ok) return true

  await modalShowMessage({
    title: 'Your log did not open',
    msg: 'What you have recorded is still on the phone. If the app is open in a second window, close it there.',
    buttons: ['Try again'],
  })
  phone.lifeCycle.reload()
  return false
}
