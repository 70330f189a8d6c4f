import { record } from '../core/record.ts'
import { vehicleInMotion } from '../engine/motionGate.ts'

export type Menu = 'side' | 'tools'

/** Which of the two menus lies over the page. */
export const menus = record<{ open?: Menu }>(() => ({}))

/** Opens it, or closes it when it is open. A moving truck keeps it shut. */
export function toggleMenu(menu: Menu): void {
  if (menus.open === menu) closeMenus()
  else if (!vehicleInMotion()) menus.open = menu
}

export function closeMenus(): void {
  menus.open = undefined
}
