// What the office writes to a driver, and he reads, in the words of `deeds.ts`.
import { SECOND } from '../../src/core/text/units.ts'
import { write } from '../carrier/dispatch.ts'
import { wrongOf } from './readers.ts'
import { isAwake, type Person, type World } from './world.ts'

export const MESSAGE_DEEDS: Record<string, (world: World, person: Person) => unknown> = {
  'his office writes to him': ({ carrier }, { driver }) =>
    write(carrier.holdings, driver, `Gate ${carrier.holdings.messages[driver.id]?.length ?? 0}`),
  /** The newest one. */
  async 'reads his message'({ clock }, person) {
    if (!isAwake(person) || person.runsByTurns) return
    const { openMessages, officeMessages } = person.hands
    const { openMessage, closeMessage } = openMessages()
    await clock.passes(5 * SECOND)
    const [newest] = officeMessages.g_ProMessages
    if (!newest) return
    person.opened.add(newest.MessageID)
    openMessage(newest)
    await clock.passes(5 * SECOND)
    closeMessage()
  },
}

/** The carrier has none as read that he hasn't opened, and his phone counts those that wait. */
export function messageFaults({ carrier }: World, { driver, hands, opened }: Person): string[] {
  const sent = carrier.holdings.messages[driver.id] ?? []
  const unread = sent.filter(({ MessageRead }) => !MessageRead)
  const { messagesWaiting } = hands.officeMessages
  return wrongOf({
    'An unopened message counts as read': sent.every((one) => !one.MessageRead || opened.has(one.MessageID)),
    [`${messagesWaiting} messages wait on his phone, not ${unread.length}`]:
      messagesWaiting === unread.length || (messagesWaiting < 0 && unread.length === 0),
  })
}
