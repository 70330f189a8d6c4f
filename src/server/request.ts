import { notBuilt } from '../core/notBuilt.ts'
import { refused, type Tried } from '../platform/tried.ts'

/** What the server said. Unchecked: whoever reads a field tests its type. */
export type Reply = Record<string, unknown>

/**
 * `refused`: the server answered and didn't carry the command out; the detail is its `MSG`, a text for the driver.
 * `key rejected`: the command may have been carried out, but the user key no longer counts.
 */
export type RequestFailure = 'no answer' | 'unreadable' | 'refused' | 'key rejected'

export type RequestOptions = {
  /** The server script at the request base, unless given. */
  url?: string
  timeoutMs?: number
}

/** Asks the carrier's server to carry out a command. Settles always, and never throws. */
export async function request(
  _command: number,
  _fields: Reply,
  _options: RequestOptions = {},
): Promise<Tried<Reply, RequestFailure>> {
  notBuilt('request')
  return refused('no answer')
}

/** As `request`, for a caller that reads a refusal too: any readable answer is a success. */
export async function exchange(
  _command: number,
  _fields: Reply,
  _options: RequestOptions = {},
): Promise<Tried<Reply, 'no answer' | 'unreadable'>> {
  notBuilt('exchange')
  return refused('no answer')
}
