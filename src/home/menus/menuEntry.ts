import { hasPage } from '../../core/screen/pageStack.ts'

/** `name` is a text of the app; `note` stands behind it as it is. */
export type MenuEntry = {
  name: string
  note?: string
  /** Where it leads: the entry shows once the app has that page. */
  page?: string
  act: () => unknown
}
export type MenuGroups = { title: string; groups: MenuEntry[][] }

export const withPage = (group: MenuEntry[]) => group.filter(({ page }) => !page || hasPage(page))
