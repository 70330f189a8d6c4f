// A form of the carrier's that the driver fills in. The server calls its fields "web links".
import { reactive } from 'vue'
import { pickFrom } from '../../config/lookups/pickers.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { hasDriver } from '../../config/signIn.ts'
import { fromJson, wholeNumber } from '../../core/values.ts'
import { listOf, objectOf, textOf } from '../../server/fields.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'

const WHOLE_NUMBER = 1

/** One field of the form. Further properties that the carrier has sent go back to it unchanged. */
export type WebLink = {
  FieldName: string
  Type: number
  FieldContent: string | number
  /** As "Red|Green|Blue". Empty for a field that the driver types into. */
  PickList: string
}

export const isWholeNumber = ({ Type }: WebLink) => Type === WHOLE_NUMBER

function linkOf(sent: unknown): WebLink {
  const link = objectOf(sent)
  const Type = wholeNumber(link.Type) ?? 0
  const content = textOf(link.FieldContent)
  return {
    ...link,
    FieldName: textOf(link.FieldName),
    Type,
    FieldContent: Type === WHOLE_NUMBER ? (wholeNumber(content) ?? '') : content,
    PickList: textOf(link.PickList),
  }
}

const linksOf = (list: string): WebLink[] => listOf(fromJson(list)).map(linkOf)

/** Begins with the driver's last entries, or else with the empty form. The next settings request takes them to the carrier. */
export function openWebLinks() {
  const links = reactive(linksOf(configText('WEB_LINKS_SETTINGS') || configText('WEB_LINKS_DEFINITION')))

  async function chooseFromPickList(link: WebLink): Promise<void> {
    const choices = link.PickList.split('|')
    const picked = await pickFrom(choices, `Choose a ${link.FieldName}`, String(link.FieldContent))
    if (picked !== undefined) link.FieldContent = picked
  }

  /** Called whenever the page closes. A sign-out closes it too: by then nobody is signed in, and nothing is stored. */
  async function keep(): Promise<void> {
    if (links.length === 0 || !hasDriver()) return
    await storeSettings({ WEB_LINKS_SETTINGS: JSON.stringify(links.map(linkOf)) })
    await loadMobileSettings({ force: true })
  }

  return { links, chooseFromPickList, keep }
}
