import { reactive } from 'vue'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { gateOpened } from '../../records/app/gates.ts'
import type { LoginForm } from '../login.ts'
import type { LoginState } from './loginPage.ts'

/** The driver can type while the rest of the app loads and the log opens. A button that he taps meanwhile acts once both are done. */
export function openLoginForm() {
  const form = reactive<LoginForm>({ email: '', password: '', retyped: '', isNew: false })
  const page = reactive<LoginState>({ remembersZone: false })
  const opened = gateOpened('databaseReady').then(async () =>
    (await import('./loginPage.ts')).openLogin(form, page),
  )

  async function ask(action: keyof Awaited<typeof opened>): Promise<void> {
    modalShowTry('Starting up . . .')
    const actions = await opened.finally(modalHideTry)
    await actions[action]()
  }

  return { form, page, ask }
}
