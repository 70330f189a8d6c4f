/*
 * Lives lawful days in the two editions for buses.
 */
import { live } from './days.ts'

live('bus', 'city bus')
