/** `name`: name of a text. `note`: shown behind it, already translated. The menu closes before `act`. */
export type MenuEntry = { name: string; note?: string; act: () => unknown }
/** A group with a name holds what is needed now and then. It stays folded until the driver taps the name. */
export type MenuGroup = { name?: string; entries: MenuEntry[] }
export type Menu = { title: string; note?: string; groups: MenuGroup[] }
