/*
 * Turns the actions of the login page into logins, takeovers and password requests, and tells the
 * driver how they end. `eldLogin` checks the form and passes the server's answer to `hear`, which
 * signs him in, asks through `takeOver` about another device, or shows a message. A sign-in that
 * couldn't be stored and the answer to a forced login come back to `hear`, so they are told in the
 * same place. `form` and `page` belong to the caller, and `page` is changed in place.
 */
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { isInList } from '../../core/lists.ts'
import { openNewestVersion } from '../../core/screen/pages/storePage.ts'
import { covered, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { timezoneList } from '../../records/app/timezoneList.ts'
import { adminLogin } from '../finderLogin/adminLogin.ts'
import { askToLogin, type FormProblem, formProblem, type LoginAnswer, type LoginForm } from '../login.ts'
import { closeApp } from '../nextRun/closeApp.ts'
import { signInWith } from '../signIn.ts'
import { askForPassword } from './password.ts'

export type LoginState = {
  remembersZone: boolean
  problem?: FormProblem
  /** The carrier has rejected the driver's key, as a rule because he has signed in on another phone. */
  isKeyRevoked?: boolean
}

/**
 * In the order of `showMessage`'s parameters, into which it is spread.
 */
type Message = [message: string, title: string, button: string]

const NOT_LOGGED_IN: Record<'not stored' | 'no answer' | 'outdated', Message> = {
  'not stored': ['This phone cannot store anything. Free some space and log in again.', 'NOT STORED', 'Ok'],
  'no answer': ['No data connection try again later.', 'No Data Connection', 'Ok'],
  outdated: ['You must update to the latest app version before logging in.', 'APP OUT OF DATE', 'Ok'],
}

const PASSWORD_ANSWERS: Record<'no network' | 'no answer', Message> = {
  'no network': [
    'You cannot resend your password unless you have an internet connection.',
    'NO INTERNET',
    'Close',
  ],
  'no answer': [
    'Failed to get your password. Check your internet connection and try again.',
    'FAILED',
    'Close',
  ],
}

const ANOTHER_DEVICE =
  'You are still logged in on another device. What it has not sent yet joins your log when you log in there again. Do you want to log in here?'

const [, , , MOUNTAIN] = timezoneList
/**
 * Takes the place of `page` in `signInWith`: with the zone given, a reviewer isn't asked for one.
 */
const OF_REVIEWER = { remembersZone: true, zone: MOUNTAIN }

const isReviewer = ({ email }: LoginForm) =>
  isInList(build.storeReviewAccounts.toLowerCase(), email.toLowerCase())

export async function myLoginBackhandler(): Promise<void> {
  // Not awaited, so closing doesn't wait until the driver taps the button.
  void showMessage('The app closes now.', 'exit', 'close')
  await closeApp()
}

/** Called once the log is open. By then the driver may have filled in some fields. */
export function openLogin(form: LoginForm, page: LoginState) {
  // A tick that the driver set before the log was open stays; the stored setting can add one, not
  // remove it.
  page.remembersZone ||= configNumber('REMEMBER_TIME_ZONE_ON_LOGIN') > 0
  page.isKeyRevoked = configNumber('KEY_REVOKED') > 0

  async function eldLogin(): Promise<void> {
    page.problem = formProblem(form)
    if (page.problem) return
    await covered('Logging in . . .', async () => hear(await askToLogin(form)))
  }

  async function hear(answer: LoginAnswer): Promise<void> {
    if (answer.result === 'accepted') {
      const result = await signInWith(answer.reply, isReviewer(form) ? OF_REVIEWER : page)
      return result === 'not stored' ? hear({ result }) : undefined
    }
    if (answer.result === 'on another device') return takeOver(answer.peopleID)
    // `covered` is still waiting for `hear`, and `hear` waits for the message to be closed, so the
    // cover must go first.
    modalHideTry()
    if (answer.result === 'refused') return showMessage(answer.message, 'LOGIN', 'Ok')
    await showMessage(...NOT_LOGGED_IN[answer.result])
    if (answer.result === 'outdated') await openNewestVersion()
  }

  async function takeOver(peopleID: number): Promise<void> {
    // Buttons count from 1, so anything but 'Log In Here' leaves the driver on the form.
    if ((await confirmMessage(ANOTHER_DEVICE, 'ANOTHER DEVICE', ['Log In Here', 'Cancel'])) !== 1) return
    const note = `User confirmed login to new device without logging out of the previous one for ${form.email}, ID: ${peopleID}`
    // Nobody is signed in yet, so the note names the driver by the id from the answer.
    await saveEldEdits(note, { type: APP_EVENT, peopleID })
    // The forced login may again be refused or get no answer, so its result takes the same way.
    await hear(await askToLogin(form, { force: true }))
  }

  async function forgotPassword(): Promise<void> {
    page.problem = undefined
    const answer = await covered('Asking for your password . . .', () => askForPassword(form.email))
    if (answer.result === 'sent')
      await showMessage(
        text('Your password is being emailed to you at {0}.', form.email),
        'SENDING PASSWORD',
        'Ok',
      )
    else if (answer.result === 'refused')
      await showMessage(text('Failed to get your password. {0}', answer.message), 'FAILED', 'Close')
    else if (answer.result === 'no email') page.problem = answer.result
    else await showMessage(...PASSWORD_ANSWERS[answer.result])
  }

  return { eldLogin, adminLogin: () => adminLogin(form), forgotPassword, myLoginBackhandler }
}
