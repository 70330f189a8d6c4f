import { mustWait } from '../../engine/motion/motionGate.ts'
import { type Menu, menus } from '../../records/app/menus.ts'

/** Opens or closes the menu. In a moving truck it doesn't open, and the driver is told to wait. */
export function toggleMenu(menu: Menu): void {
  if (menus.open === menu) closeMenus()
  else if (!mustWait()) menus.open = menu
}

export function closeMenus(): void {
  menus.open = undefined
}
