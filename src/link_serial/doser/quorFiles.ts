import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { nameUser, saveToActionLog } from './actionLog.ts'
import { doser, fuelRecord, quor } from './quor.ts'

const QUOR_FILE: FilePath = 'storage/quordoser.txt'
const FUEL_FILE: FilePath = 'storage/fuelrecord.txt'

export async function loadQuorData(): Promise<void> {
  void saveToActionLog('Loading QUOR record from file')
  if (!takeStored(quor, await textOf(QUOR_FILE))) return
  nameUser()
  doser.isLoaded = true
}

/** False if the phone couldn't write the file. */
export async function saveQuorData(): Promise<boolean> {
  void saveToActionLog('QUOR saved to file')
  const saved = await phone.files.write(QUOR_FILE, `${JSON.stringify(quor)}\n`)
  // The file holds this record now, so there is nothing to load any more.
  if (saved.ok) doser.isLoaded = true
  return saved.ok
}

export async function loadFuelingRecord(): Promise<void> {
  void saveToActionLog('Loading Fueling record from file')
  if (!takeStored(fuelRecord, await textOf(FUEL_FILE))) Object.assign(fuelRecord, { dateTime: '', volume: 0 })
}

export async function saveFuelingRecord(): Promise<boolean> {
  void saveToActionLog('Fuel Record saved to file')
  return (await phone.files.write(FUEL_FILE, `${JSON.stringify(fuelRecord)}\n`)).ok
}

async function textOf(path: FilePath): Promise<string> {
  const read = await phone.files.readText(path)
  return read.ok ? read.value : ''
}

/** Takes the fields that the record knows, as it holds them. False where the text is no record. */
function takeStored<Stored extends object>(target: Stored, text: string): boolean {
  let stored: unknown
  try {
    stored = JSON.parse(text)
  } catch {
    return false
  }
  if (typeof stored !== 'object' || stored === null) return false
  for (const [name, value] of Object.entries(stored)) {
    const known = target[name as keyof Stored]
    const taken = typeof known === 'number' && value !== null ? Number(value) : value
    if (typeof taken === typeof known && !Number.isNaN(taken)) target[name as keyof Stored] = taken
  }
  return true
}
