/*
 * Registers the wording of the messages page under its keys and exports what `addTexts` returns
 * for them.
 */
import { addTexts } from '../../i18n/text.ts'

/**
 * The texts for a failed deletion and an unconfirmed reply also stand as constants in
 * `messagesPage.ts`, so a change of wording concerns both places. `{0}` takes the count.
 */
export const text = addTexts({
  'messages.title': 'Messages',
  'messages.one': '1 message',
  'messages.many': '{0} messages',
  'messages.none': 'You have no messages from the office.',
  'messages.loading': 'Loading Messages . . .',
  'messages.notLoaded': 'The messages could not be loaded. Check your internet connection and try again.',
  'messages.notDeleted': 'The message could not be deleted. Check your internet connection and try again.',
  'messages.tryAgain': 'Try again',
  'messages.more': 'Older messages',
  'messages.new': 'New',
  'messages.delete': 'Delete',
  'messages.message': 'Message',
  'messages.yourReply': 'Your reply',
  'messages.letters': 'Plain letters and numbers arrive; other signs are left out.',
  'messages.send': 'Send',
  'messages.unconfirmed':
    'No answer came back, so the office may have your message already. Send it again only if it must not be missed.',
})
