// Which menu is open. Written by home/menus/menus.ts only.
import { record } from '../../core/record.ts'

export type Menu = 'side' | 'tools'

export const menus = record<{ open?: Menu }>(() => ({}))
