import { reactive, watch } from 'vue'
import { storeSettings } from '../../config/settings.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { DOSE, type Mode, SETUP, STATUS, TANK_SIZE } from './dialogue.ts'
import { prepareBluetooth } from './prepareBluetooth.ts'
import { doser, fuelRecord, initializeQuor, quor } from './quor.ts'
import { loadFuelingRecord, loadQuorData, saveFuelingRecord, saveQuorData } from './quorFiles.ts'
import { LEAST_FUEL, talkToDoser } from './talkToDoser.ts'

export function openDoserPage() {
  const page = reactive({
    /** True until the phone has told which tanks are paired. */
    isOpening: true,
    additive: 0,
    /** A new password, as the driver types it. The stored one is never shown. */
    password: '',
    adminPassword: '',
    amountError: '',
    unitsError: '',
    ratioError: '',
    sizeError: '',
  })

  async function open(): Promise<void> {
    // A dose goes on while its page is closed.
    if (doser.state === 'free') {
      initializeQuor()
      await Promise.all([loadQuorData(), loadFuelingRecord()])
    }
    await find()
  }

  async function find(): Promise<void> {
    await prepareBluetooth({ immediate: true })
    page.isOpening = false
    const { pairedDosers: tanks } = doser
    if (tanks.length === 1) quor.address = tanks[0].address
    if (tanks.some(({ address }) => address === quor.address)) await talk(STATUS)
  }

  async function talk(mode: Mode): Promise<void> {
    quor.name = doser.pairedDosers.find(({ address }) => address === quor.address)?.name ?? ''
    if (page.password) await storeSettings({ DOSER_PASSWORD: page.password })
    if (page.adminPassword) await storeSettings({ DOSER_ADMIN_PASSWORD: page.adminPassword })
    await saveQuorData()
    await talkToDoser(mode, page.additive || 0)
  }

  function hasUnits(): boolean {
    page.unitsError = quor.fuelUnits === '0' ? 'Choose what the fuel is measured in.' : ''
    return !page.unitsError
  }

  async function setUp(): Promise<void> {
    // Without a ratio, the tank might take the next value for it: the ounces.
    page.ratioError = /^[1-9]\d*$/.test(quor.ratio) ? '' : 'Enter the ratio as a whole number, such as 2000.'
    if (hasUnits() && !page.ratioError) await talk(SETUP)
  }

  async function sendTankSize(): Promise<void> {
    page.sizeError = quor.tankCapacity === '0' ? 'Choose the size of your tank.' : ''
    if (!page.sizeError) await talk(TANK_SIZE)
  }

  async function dose(): Promise<void> {
    page.amountError = quor.fuelAmount >= LEAST_FUEL ? '' : 'A dose needs at least 10.'
    if (!hasUnits() || page.amountError) return
    // The tank takes whole numbers.
    quor.fuelAmount = Math.round(quor.fuelAmount)
    // An interrupted dose keeps its fuel record until it is complete, by the word of the app or of the tank.
    if (!fuelRecord.volume || quor.doseStatus !== 0) {
      Object.assign(fuelRecord, {
        dateTime: formatDate(Date.now(), 'MM/DD/YYYY HH:mm:ss'),
        volume: quor.fuelAmount,
      })
      await saveFuelingRecord()
    }
    await talk(DOSE)
  }

  // The tank has counted the new additive. Sent once more, it would count twice.
  watch(
    () => doser.addSuccess,
    (isAdded) => {
      if (isAdded) page.additive = 0
    },
  )
  void open()
  return {
    page,
    find,
    dose,
    readStatus: () => talk(STATUS),
    setUp,
    sendTankSize,
  }
}
