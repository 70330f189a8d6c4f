/*
 * State and actions of the page on which the driver picks a restore point and puts the day back to
 * it. Opening it starts loading the list into the shared logSnapShots record, and the selection is
 * a place in that list, so the list has to be there before anything can be picked. Saving passes
 * the chosen point's time to getLogSnapShot and turns the outcome into a closed page or a message.
 */
import { reactive } from 'vue'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import type { DayChange } from '../../elog/changeDay.ts'
import { text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { getLogSnapShot, getLogSnapShotList, logSnapShots, type RestoreOutcome } from './logSnapShots.ts'

/**
 * The satisfies clause ties the texts to the outcomes: a new RestoreOutcome that is no DayChange
 * doesn't compile until it has a text here.
 */
const NOT_READ = {
  'no answer': 'The server could not be reached. Your log stays as it was.',
  refused: 'The server could not send this restore point. Your log stays as it was.',
  unreadable: 'This restore point could not be read. Your log stays as it was.',
  empty: 'This restore point has no entries. Your log stays as it was.',
} satisfies Record<Exclude<RestoreOutcome, DayChange>, string>

const isNotRead = (outcome: RestoreOutcome): outcome is keyof typeof NOT_READ => outcome in NOT_READ

export function openLogSnapShots(logDate: number) {
  const page = reactive({
    list: 'loading' as 'loading' | 'there' | 'no answer',
    /** Place in the list, whose first entry means "None". */
    logSnapShotSelected: 0,
    disableRestore: false,
  })

  async function load(): Promise<void> {
    page.list = 'loading'
    page.list = (await getLogSnapShotList(logDate)) ? 'there' : 'no answer'
  }
  // Not awaited, so the caller gets the page at once, in its loading state.
  void load()

  return {
    page,
    load,
    logSnapShotSelection: () =>
      page.logSnapShotSelected ? logSnapShots.list[page.logSnapShotSelected].TStr : text('None'),

    async selectLogSnapshot(): Promise<void> {
      const answer = await phone.dialogs.pick({
        title: text('Choose a snapshot'),
        items: logSnapShots.list.map(({ TStr, idx }) => ({ text: TStr, value: String(idx) })),
        preset: String(page.logSnapShotSelected),
      }).answer
      // The dialog deals in strings, so the place is converted back. Cancelling keeps the earlier
      // choice.
      if (answer !== 'cancelled') page.logSnapShotSelected = Number(answer)
    },

    /** Restores the day, then closes the page, unless the driver has left it meanwhile. */
    async saveLogSnapShot(): Promise<void> {
      if (page.logSnapShotSelected === 0)
        return showMessage('Please select Restore Point.', 'LOG SNAPSHOT', 'Ok')
      // A second tap while a restore is running does nothing.
      if (page.disableRestore) return
      page.disableRestore = true
      const { T } = logSnapShots.list[page.logSnapShotSelected]
      // The finally frees the button even if the restore throws.
      const outcome = await getLogSnapShot(logDate, T).finally(() => {
        page.disableRestore = false
      })
      // "unchanged" counts as success, too: the day already was as the driver wanted it.
      if (outcome === 'changed' || outcome === 'unchanged') return closePage('logsnapshots')
      if (isNotRead(outcome)) await showMessage(NOT_READ[outcome], 'LOG SNAPSHOT', 'Ok')
      else await tellUnstored(outcome, 'restore point')
    },
  }
}
