/*
 * Serves the driver's messages and the state of his calls. Reading and updating both work on the
 * list held under the driver's id, while replies and call reports are stored as received records.
 */
import {
  CHECK_FOR_CALL,
  GET_MESSAGES,
  REPLY_MESSAGE,
  SET_CALL_STATUS,
  UPDATE_MESSAGES,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { takeStatus } from '../dispatch.ts'
import { keep } from '../holdings.ts'
import { contentOf } from './records.ts'

const messagesOf = ({ carrier, driver }: Call) => carrier.messages[driver.id] ?? []

export const MESSAGE_COMMANDS: Record<number, Handler> = {
  [GET_MESSAGES](call) {
    const all = messagesOf(call)
    // The count asked for is a total from the start of the list, not a page. With 30 messages and
    // a count of 20, the first 20 go out, but the total and the unread count still cover all 30.
    const PROMESSAGES = all.slice(0, numberOf(call.fields.LOADMESSAGECNT))
    return {
      PROMESSAGES,
      LOADEDMESSAGECOUNT: PROMESSAGES.length,
      MESSAGECOUNT: all.length,
      UNREADMESSAGECOUNT: all.filter(({ MessageRead }) => !MessageRead).length,
    }
  },
  [UPDATE_MESSAGES](call) {
    const { DELMESSAGEID, READMESSAGEID } = call.fields
    // Builds a new list, leaving out the deleted message and replacing the read one by a changed
    // copy.
    call.carrier.messages[call.driver.id] = messagesOf(call)
      .filter(({ MessageID }) => MessageID !== numberOf(DELMESSAGEID))
      .map((message) =>
        message.MessageID === numberOf(READMESSAGEID) ? { ...message, MessageRead: true } : message,
      )
    return {}
  },
  [REPLY_MESSAGE](call) {
    // The carrier's time comes after the spread, so it wins over an `at` from the phone. Being
    // part of the key, it keeps replies of different moments apart.
    keep(call.carrier, 'replies', { ...contentOf(call), at: call.now }, ['PEOPLEID', 'at'])
    return {}
  },
  [CHECK_FOR_CALL]({ carrier, driver }) {
    const call = carrier.calls[driver.id]
    return call ? { CallActive: 1, ...call } : { CallActive: 0, CallTime: 0 }
  },
  [SET_CALL_STATUS](call) {
    const { CHANNEL, CALL_STATUS } = call.fields
    takeStatus(call.carrier, call.driver, CHANNEL, numberOf(CALL_STATUS))
    keep(call.carrier, 'callStatus', { ...contentOf(call), at: call.now }, ['PEOPLEID', 'at'])
    return {}
  },
}
