/*
 * Lives lawful days in the farm and oil field editions.
 */
import { live } from './days.ts'

live('farms', 'oil field')
