import { addTexts } from '../../i18n/text.ts'
import { isRefused, type Unsent, unsentSubjects } from './unsent.ts'

export const NOT_STORED =
  'You are still signed in. This phone could not store your latest entries: free some space and try again.'

export const text = addTexts({
  'logout.sending': 'Your data is on its way to your carrier. This usually takes less than a minute.',
  'logout.offline': 'Offline. You are still signed in: your carrier lacks what is listed here.',
  'logout.sent': 'Your carrier has all that it asks for. You are being signed out.',
  'logout.sentPartly':
    'You are being signed out. What is listed here waits on this phone, and goes out when you sign in again.',
  'logout.sentWithoutSetUp':
    'You are being signed out. What is listed here waits on this phone until you sign in again. Only your settings do not: please enter them again then.',
})

export const waitingSubjects = (recCount: Unsent) =>
  unsentSubjects(recCount).map((subject) => {
    const [name, count] = [text(subject.name), recCount[subject.key]]
    return {
      name: isRefused(subject, recCount) ? text('{0}: refused by your carrier. Ask its support', name) : name,
      count: Number.isFinite(count) ? count : undefined,
    }
  })

export const waitingTexts = (recCount: Unsent) =>
  waitingSubjects(recCount).map(({ name, count }) => (count === undefined ? name : `${name} (${count})`))
