// Written by login/, and by jobs/ once the jobs have come.
import { record } from '../../core/record.ts'

export type Wizards = {
  /** The driver has just agreed to the terms of use, and the server's jobs haven't come since. */
  firstSetup: boolean
}

export const wizards = record<Wizards>(() => ({ firstSetup: false }))
