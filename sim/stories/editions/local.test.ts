/*
 * Lives lawful days in three editions that stay near home.
 */
import { live } from './days.ts'

live('short haul', 'construction', 'waste')
