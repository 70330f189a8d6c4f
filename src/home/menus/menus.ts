import { mustWait } from '../../engine/motion/motionGate.ts'
import { type Menu, menus } from '../../records/app/menus.ts'

/** Opens the menu, or closes it when it is open. A moving truck keeps it shut. */
export function toggleMenu(menu: Menu): void {
  if (menus.open === menu) closeMenus()
  else if (!mustWait()) menus.open = menu
}

export function closeMenus(): void {
  menus.open = undefined
}
