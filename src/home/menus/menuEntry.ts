/** `name` is a text of the app; `note` stands behind it as it is, and `hint`, what a tap does, beneath. */
export type MenuEntry = { name: string; note?: string; hint?: string; act: () => unknown }
/** What has a name is needed now and then, and stays folded until it is. */
export type MenuGroup = { name?: string; entries: MenuEntry[] }
export type Menu = { title: string; note?: string; groups: MenuGroup[] }
