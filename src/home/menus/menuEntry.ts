import { hasPage } from '../../core/screen/pages/pageStack.ts'

/** `name` is a text of the app; `note` stands behind it as it is. */
export type MenuEntry = {
  name: string
  note?: string
  /** Where it leads: the entry shows once the app has that page. */
  page?: string
  act: () => unknown
}
/** What has a name is needed now and then, and stays folded until it is. */
export type MenuGroup = { name?: string; entries: MenuEntry[] }
export type Menu = { title: string; note?: string; groups: MenuGroup[] }

export const shownGroups = ({ groups }: Menu): MenuGroup[] =>
  groups
    .map(({ name, entries }) => ({ name, entries: entries.filter(({ page }) => !page || hasPage(page)) }))
    .filter(({ entries }) => entries.length > 0)
