import { reactive } from 'vue'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { gateOpened } from '../../records/app/gates.ts'
import type { LoginForm } from '../login.ts'
import type { LoginState } from './loginPage.ts'

/** The driver types while the rest of the app still loads and the log opens. What he asks for meanwhile waits for both. */
export function openLoginForm() {
  const form = reactive<LoginForm>({ email: '', password: '', retyped: '', isNew: false })
  const page = reactive<LoginState>({ remembersZone: false })
  const opened = gateOpened('logOpened').then(async () =>
    (await import('./loginPage.ts')).openLogin(form, page),
  )

  async function ask(action: keyof Awaited<typeof opened>): Promise<void> {
    modalShowTry('Starting up . . .')
    const actions = await opened.finally(modalHideTry)
    await actions[action]()
  }

  return { form, page, ask }
}
