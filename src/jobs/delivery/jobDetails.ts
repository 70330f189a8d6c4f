import { reactive } from 'vue'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { goToMessageLink } from '../../core/screen/markup/messageLink.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { scanBarcode } from '../../core/screen/scanBarcode.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { checkForInvoiceFile, openDocument } from '../../server/files/documents.ts'
import { opensDay } from '../made/opensDay.ts'
import { removeRouteStopFromServer } from '../made/stops.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { type Delivery, deliveryStored, storeDelivery, waitingDelivery } from './deliveryRow.ts'
import { addShippingDocument } from './shippingDocument.ts'
import '../texts.ts'

const YES = 1

/** What the driver does at one stop. The carrier's next list may bring the stop anew, so it is looked up each time. */
export function openJobDetails(opened: RouteItem) {
  let known = opened
  function stop(): RouteItem {
    known = stopOf(known.RouteDetailID) ?? known
    return known
  }

  const page = reactive({
    ...enteredAt(opened),
    /** For each document, whether the receiver signs for it. */
    check: opened.documents.map(() => true),
    isLoaded: false,
  })
  const loaded = waitingDelivery(opened.RouteDetailID).then((waiting) => {
    Object.assign(page, enteredAt({ ...opened, ...waiting }), { isLoaded: true })
    return JSON.stringify(entered())
  })
  /** The carrier knows of a delivery here, and may know more of it by now than this phone. */
  let isTold = hasDelivery(opened)
  // Fetched ahead: at the customer's there may be no network.
  for (const address of opened.documents) if (address) void checkForInvoiceFile(address)

  const entered = (): Delivery => ({
    CheckNum: withoutQuotes(page.CheckNum),
    AmountPaid: Number(page.AmountPaid) || 0,
    ContactName: withoutQuotes(page.ContactName),
    StopNotes: withoutQuotes(page.StopNotes),
  })

  async function barcodeScanDoc(): Promise<void> {
    page.CheckNum = (await scanBarcode()) ?? page.CheckNum
  }

  function getNav(): void {
    const { JobAddress, JobCity, JobState, JobZipcode, JobLat, JobLon } = stop()
    const name = `${JobAddress}, ${JobCity}, ${JobState} ${JobZipcode}`
    phone.browser.navigateTo({ lat: JobLat, lon: JobLon, name })
  }

  async function showInvoice(address: string): Promise<void> {
    if (!address) return showMessage('This stop does not have a document assigned.', 'NO DOCUMENT', 'Close')
    const file = await checkForInvoiceFile(address)
    if (!file && !checkConnection()) return showMessage(text('details.notLoaded'), 'NO INTERNET', 'Close')
    // Not every server hands its files to an app, but a browser shows them.
    if (!file || !(await openDocument(file))) goToMessageLink(address)
  }

  async function getSignature(): Promise<void> {
    if (stop().documents.length === 0) {
      return showMessage('This stop does not have any documents assigned.', 'NO DOCUMENT', 'Close')
    }
    const { CheckNum, AmountPaid, ContactName } = Object.assign(stop(), entered())
    const signature = await askForSignature({
      sigJobContact: ContactName,
      checkNumber: CheckNum || 'None',
      amountPaid: AmountPaid,
    })
    if (!signature) return

    page.ContactName = signature.sigJobContact
    const receipt = { filePath: signature.filePath, signed: page.check }
    if (await storeDelivery(stop(), entered(), receipt)) {
      deviceLog('Wrote Sig Data to DB from sig page')
      isTold = false
      Object.assign(stop(), entered(), { Signed: 'Y' })
      void storeJobState()
    } else {
      const message = 'There was a problem saving your signature, please try again.'
      await showMessage(message, 'SIGNATURE PROBLEM', 'Close')
    }
  }

  async function saveJobDetails(): Promise<void> {
    const found = await loaded
    const delivery = entered()
    const isToday = stop().routeDay === todayMidnight()
    // Who looks at tomorrow's stops has delivered nothing there.
    if ((isTold || !isToday) && JSON.stringify(delivery) === found) return
    Object.assign(stop(), delivery)
    void storeJobState()
    if (isToday) addShippingDocument(delivery.CheckNum)
    if (!(await storeDelivery(stop(), delivery)))
      return showMessage(text('work.notStored'), 'NOT STORED', 'Ok')
    Object.assign(stop(), { isDelivered: true })
    deviceLog('Wrote Sig Data to DB')
    deliveryStored.emit()
  }

  function exitJobDetails(): void {
    void saveJobDetails()
    void popPage()
  }

  async function removeRouteStop(): Promise<void> {
    const question = 'Do you want to remove this stop from your route?'
    if ((await confirmMessage(question, 'REMOVE STOP', ['Yes', 'No'])) !== YES) return
    const { RouteDetailID, routeDay } = stop()
    if (!(await opensDay(routeDay))) return
    void popPage()
    void saveEldEdits(`Removing route stop, RouteDetailID ${RouteDetailID}`, { type: AUDIT_NOTE })
    await removeRouteStopFromServer(RouteDetailID)
    void getJobs(WHOLE_LIST)
  }

  return {
    page,
    stop,
    /** Somebody must sign for something. */
    selectedDocs: () => page.check.includes(true),
    barcodeScanDoc,
    getNav,
    showInvoice,
    getSignature,
    saveJobDetails,
    exitJobDetails,
    removeRouteStop,
  }
}

const hasDelivery = ({ isDelivered, Signed, CheckNum, AmountPaid }: RouteItem) =>
  isDelivered || Signed === 'Y' || CheckNum !== '' || AmountPaid !== 0

const enteredAt = ({ CheckNum, AmountPaid, ContactName, StopNotes }: RouteItem) => ({
  CheckNum,
  // The field is empty while nothing was paid.
  AmountPaid: (AmountPaid || '') as number | '',
  ContactName: withoutQuotes(ContactName),
  StopNotes: StopNotes === 'null' ? '' : withoutQuotes(StopNotes),
})

const withoutQuotes = (text: string) => text.replace(/['"]/g, '')
