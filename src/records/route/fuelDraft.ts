// The purchase of fuel that the driver has begun to write down, as he typed it. Written by the fuel page.
import { record } from '../../core/record.ts'

export const fuelDraft = record(() => ({ gallons: '', fuelCost: '', fuelNotes: '' }))
