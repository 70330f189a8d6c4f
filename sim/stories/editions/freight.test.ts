/*
 * Lives lawful days in two freight editions and the Canadian one.
 */
import { live } from './days.ts'

live('standard', 'lite', 'Canada')
