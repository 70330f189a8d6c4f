/*
 * Holds the English wording of the stop details, clock, load scan and billing timer screens,
 * together with the notice that something was not stored. `addTexts` turns the list into the
 * lookup `text`, which the job code calls with a key.
 */
import { addTexts } from '../i18n/text.ts'

/**
 * The part of a key before the dot groups the texts by screen. Callers name keys literally, as
 * `tellNotStored` does with 'work.notStored', so a renamed key must change there too. `{0}` keeps
 * a place for a value, as in 'Due {0}', and must survive rewording.
 */
export const text = addTexts({
  'work.notStored': 'The phone could not store this. Please try again.',

  'details.title': 'Activity Details',
  'details.gone': 'This stop is no longer on your route.',
  'details.due': 'Due {0}',
  'details.arrived': 'Arrived {0}',
  'details.departed': 'Departed {0}',
  'details.navigate': 'Navigate',
  'details.instructions': 'Instructions',
  'details.documents': 'Documents',
  'details.signFor': 'Sign for {0}',
  'details.open': 'Open',
  'details.notLoaded':
    'This document is not on the phone yet. It opens once you have an internet connection.',
  'details.delivery': 'Proof of delivery',
  'details.checkNumber': 'Check number',
  'details.scan': 'Scan',
  'details.amountPaid': 'Amount paid',
  'details.contact': 'Contact name',
  'details.notes': 'Notes',
  'details.sign': 'Sign',
  'details.signAgain': 'Sign again',
  'details.signed': 'Signed',
  'details.remove': 'Remove this stop',

  'clock.title': 'Jobs',
  'clock.in': 'Clock In',
  'clock.out': 'Clock Out',
  'clock.since': 'Clocked in since {0}',
  'clock.miles': '{0} miles',
  'clock.empty': 'Your carrier has not planned any jobs for today.',

  'scan.title': 'Scan Load',
  'scan.field': 'Barcode',
  'scan.hint': 'Scan with the scanner of your phone. Each code appears below.',
  'scan.result': 'Scanned codes',

  'billing.title': 'Billing Timer',
  'billing.startTime': 'Start Time:',
  'billing.elapsed': 'Elapsed Time:',
  'billing.rate': 'Job Rate Name:',
  'billing.noRates': 'Your carrier has not set any job rates.',
  'billing.start': 'Start Timer',
  'billing.stop': 'Stop Timer',
})
