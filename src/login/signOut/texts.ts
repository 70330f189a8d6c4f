import { addTexts, text } from '../../i18n/text.ts'
import type { Subject } from './unsent.ts'

const SUBJECTS = {
  elog: 'Days of your log',
  routedetails: 'Your truck and route',
  clockdaylog: 'Working days',
  assetlog: 'Inspections, fuel and repairs',
  signature: 'Signatures',
  picture: 'Photos',
  unscheduledstop: 'Changes to your route',
  stopTimes: 'Times at your stops',
  sendarrival: 'Arrivals',
  manifestupdate: 'Changes to earlier days',
  newjob: 'New locations',
  newassets: 'New trucks and trailers',
  setUp: 'Your settings',
  initodometer: 'Dashboard odometer',
  jobratelog: 'Billed times',
  sendqueue: 'Logs to be sent',
  periodic: 'Engine records',
} satisfies Record<Subject, string>

addTexts({
  'logout.title': 'Logout',
  'logout.sending': 'Your data is on its way to your carrier. This usually takes less than a minute.',
  'logout.offline': 'Offline. Your data stays on this phone until it has a network again.',
  'logout.sent': 'Your carrier has all that it asks for. You are being signed out.',
  'logout.sentPartly':
    'You are being signed out. What is listed here waits on this phone, and goes out when you sign in again.',
  'logout.sentWithoutSetUp':
    'You are being signed out. What is listed here waits on this phone until you sign in again. Only your settings do not: please enter them again then.',
  'logout.waiting': 'Still to be sent',
  'logout.notSent': 'Not sent',
  'logout.notStored':
    'You are still signed in. This phone could not store your latest entries: free some space and try again.',
  'logout.stillWaits': 'You are still signed in. Still on this phone: {0}.',
})

/** What waits, in the order of its weight for the driver. */
export const waitingSubjects = (recCount: Record<string, number>) =>
  Object.entries(SUBJECTS)
    .filter(([subject]) => recCount[subject] > 0)
    .map(([subject, name]) => ({
      name: text(name),
      count: Number.isFinite(recCount[subject]) ? recCount[subject] : undefined,
    }))

export const waitingTexts = (recCount: Record<string, number>) =>
  waitingSubjects(recCount).map(({ name, count }) => (count === undefined ? name : `${name} (${count})`))
