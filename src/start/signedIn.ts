import { watch } from 'vue'
import { getUserID, getUserKey } from '../config/signIn.ts'

const NOTE = 'signed in'

/** As the last run left it: known before the log is open. */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export const isSignedIn = () => getUserID() !== '' && getUserKey() !== ''

export function noteWhetherSignedIn(): void {
  const note = (isIn: boolean) => (isIn ? localStorage.setItem(NOTE, 'yes') : localStorage.removeItem(NOTE))
  watch(isSignedIn, note, { immediate: true })
}
