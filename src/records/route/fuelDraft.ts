// A purchase of fuel that the driver hasn't saved yet, as he typed it. Written by the fuel page.
import { record } from '../../core/record.ts'

export const fuelDraft = record(() => ({ gallons: '', fuelCost: '', fuelNotes: '' }))
