// Whether the app may know where the phone is. Written by location/ only.
import { record } from '../../core/record.ts'

export const locationAccess = record(() => ({ isDenied: false }))
