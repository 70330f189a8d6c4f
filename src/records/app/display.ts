// How the screens look now. Written by home/; the dimmed brightness by server/.
import { record } from '../../core/record.ts'

export const display = record(() => ({
  isNight: false,
  /** The screen's brightness at night, 0 to 1. */
  dimLevel: 0.1,
}))
