import { reactive, watch } from 'vue'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { goToMessageLink } from '../../core/screen/markup/messageLink.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { scanBarcode } from '../../core/screen/scanBarcode.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { withoutQuotes } from '../../core/text/texts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { openForm } from '../../engine/motion/formPage.ts'
import { type Moment, momentNow } from '../../location/moment.ts'
import { addShippingDocument } from '../../papers/shippingDocument.ts'
import { phone } from '../../platform/phone.ts'
import { idsOf, type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { checkForInvoiceFile, openDocument } from '../../server/files/documents.ts'
import { opensDay } from '../made/opensDay.ts'
import { removeStopAtCarrier } from '../made/stops.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { text } from '../texts.ts'
import { type Delivery, deliveryStored, type Receipt, storeDelivery } from './deliveryRow.ts'

const YES = 1

const ENTRIES = ['CheckNum', 'AmountPaid', 'ContactName', 'StopNotes'] as const

/**
 * The page of one stop. `waiting`: the driver's entries that the carrier doesn't have yet. The stop is looked up each time, as a new
 * list of the carrier's replaces the object.
 */
export function openJobDetails(opened: RouteItem, waiting: Partial<Delivery> = {}) {
  let known = opened
  function stop(): RouteItem {
    known = stopOf(known.RouteDetailID) ?? known
    return known
  }

  const before = enteredAt({ ...opened, ...waiting })
  const page = reactive({
    ...before,
    /** For each document, whether the receiver signs for it. */
    check: opened.documents.map(() => true),
  })
  // The documents are fetched ahead, as there may be no network at the customer's.
  for (const address of opened.documents) if (address) void checkForInvoiceFile(address)

  const entered = (): Delivery => ({
    CheckNum: withoutQuotes(page.CheckNum),
    AmountPaid: Number(page.AmountPaid) || 0,
    ContactName: withoutQuotes(page.ContactName),
    StopNotes: withoutQuotes(page.StopNotes),
  })

  /** What was last stored for the carrier. The same must not go out twice: the carrier would get an empty sheet for the signature. */
  let lastStored = hasDelivery(opened) ? JSON.stringify(entered()) : undefined

  /** When and where he began to write what isn't stored yet. */
  const begun = { made: undefined as Moment | undefined, numPics: 0, signedAt: 0 }
  const form = openForm({
    name: 'jobdetails',
    form: page,
    attached: begun,
    entries: ENTRIES,
    // The stop's first id: when he comes back, it may have another one.
    about: () => [idsOf(opened)[0], before],
    missing: () => ({}),
    async save() {
      if (JSON.stringify(entered()) === lastStored) return true
      const isStored = await store()
      if (!isStored) await showMessage(text('work.notStored'), 'NOT STORED', 'Ok')
      return isStored
    },
  })
  watch(entered, () => {
    begun.made = form.isWritten() ? (begun.made ?? momentNow()) : undefined
  })

  async function scanCheckNumber(): Promise<void> {
    page.CheckNum = (await scanBarcode()) ?? page.CheckNum
  }

  function navigate(): void {
    const { JobAddress, JobCity, JobState, JobZipcode, JobLat, JobLon } = stop()
    const name = `${JobAddress}, ${JobCity}, ${JobState} ${JobZipcode}`
    phone.browser.navigateTo({ lat: JobLat, lon: JobLon, name })
  }

  async function showInvoice(address: string): Promise<void> {
    if (!address) return showMessage('This stop does not have a document assigned.', 'NO DOCUMENT', 'Close')
    const file = await checkForInvoiceFile(address)
    if (!file && !checkConnection()) return showMessage(text('details.notLoaded'), 'NO INTERNET', 'Close')
    // Some servers don't give their files to an app. A browser can still show them.
    if (!file || !(await openDocument(file))) goToMessageLink(address)
  }

  async function getSignature(): Promise<void> {
    if (stop().documents.length === 0) {
      return showMessage('This stop does not have any documents assigned.', 'NO DOCUMENT', 'Close')
    }
    const { CheckNum, AmountPaid, ContactName } = entered()
    const signature = await askForSignature({
      sigJobContact: ContactName,
      checkNumber: CheckNum || text('None'),
      amountPaid: AmountPaid,
    })
    if (!signature) return

    page.ContactName = signature.sigJobContact
    if (await store({ filePath: signature.filePath, signed: page.check })) return form.stored()
    const message = 'There was a problem saving your signature, please try again.'
    await showMessage(message, 'SIGNATURE PROBLEM', 'Close')
  }

  async function store(receipt?: Receipt): Promise<boolean> {
    const delivery = entered()
    if (!(await storeDelivery(stop(), delivery, receipt, receipt ? undefined : begun.made))) return false
    lastStored = JSON.stringify(delivery)
    begun.made = undefined
    const { routeDay, CheckNum } = stop()
    Object.assign(stop(), delivery, receipt && { Signed: 'Y' })
    void storeJobState()
    void addShippingDocument(routeDay, delivery.CheckNum, CheckNum)
    return true
  }

  async function removeRouteStop(): Promise<void> {
    const question = 'Do you want to remove this stop from your route?'
    if ((await confirmMessage(question, 'REMOVE STOP', ['Yes', 'No'])) !== YES) return
    const { RouteDetailID, routeDay } = stop()
    if (!(await opensDay(routeDay))) return
    void closePage('jobdetails')
    void saveEldEdits(`Removing route stop, RouteDetailID ${RouteDetailID}`, { type: AUDIT_NOTE })
    await removeStopAtCarrier(RouteDetailID)
    void getJobs(WHOLE_LIST)
  }

  return {
    ...form,
    page,
    stop,
    /** Whether a document is ticked, so that there is something to sign for. */
    isAnyTicked: () => page.check.includes(true),
    scanCheckNumber,
    navigate,
    showInvoice,
    getSignature,
    removeRouteStop,
    /** Call it when the page has closed. Until then the driver may still add to his entries, so nothing is sent before. */
    close: () => deliveryStored.emit(),
  }
}

const hasDelivery = ({ Signed, CheckNum, AmountPaid }: RouteItem) =>
  Signed === 'Y' || CheckNum !== '' || AmountPaid !== 0

const enteredAt = ({ CheckNum, AmountPaid, ContactName, StopNotes }: RouteItem) => ({
  CheckNum,
  // The field is empty while nothing was paid.
  AmountPaid: (AmountPaid || '') as number | '',
  ContactName: withoutQuotes(ContactName),
  StopNotes: StopNotes === 'null' ? '' : withoutQuotes(StopNotes),
})
