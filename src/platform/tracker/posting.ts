import type { Http } from '../links/http.ts'
import { news } from '../news.ts'
import type { PostReply, QueuedPosition, TrackerOptions } from '../senses/backgroundPosition.ts'
import { done, refused, type Tried } from '../tried.ts'

/** The recorded positions that wait to be posted. They are stored, so that the next run can post them. */
export type PositionQueue = {
  /** Returns the position's id, which is greater than all before it. */
  add(body: object): Promise<number>
  /** Oldest first. */
  ids(): Promise<number[]>
  /** Undefined for a position that can't be read any more. */
  get(id: number): Promise<object | undefined>
  remove(id: number): Promise<void>
  count(): Promise<number>
}

/** A queue whose latest positions may be in memory only, until `storeWaiting`. */
export type QueueInHand = PositionQueue & { storeWaiting(): Promise<void> }

type Answer = 'taken' | 'refused' | 'no answer'

/** Posts one position at a time. A position leaves the queue only when the server has taken it. */
export function posting(queue: QueueInHand, http: Http, options: () => TrackerOptions) {
  const posted = news<[reply: PostReply]>()
  /**
   * Positions that the server has refused, as those with a driver's old key. They would hold up all others, so they wait until `sendQueued`,
   * the longest-waiting first.
   */
  const setAside = new Set<number>()
  let running: Promise<Tried<number, 'no answer'>> | undefined
  let isAskedAgain = false
  let triesSetAside = false
  let amended = (position: QueuedPosition) => position

  async function sendAll(): Promise<Tried<number, 'no answer'>> {
    let sent = 0
    do {
      isAskedAgain = false
      for (const id of await waiting()) {
        const isRetry = setAside.has(id)
        const answer = await post(id)
        if (answer === 'no answer') return refused(answer)
        if (answer === 'taken') sent++
        else if (isRetry) break
        // Another position has been recorded meanwhile, and is the newest now: the round begins again with it.
        if (isAskedAgain && options().newestFirst && !isRetry) break
      }
    } while (isAskedAgain)
    return done(sent)
  }

  async function waiting(): Promise<number[]> {
    if (!options().url) return []
    const ids = (await queue.ids()).filter((id) => !setAside.has(id))
    const again = triesSetAside ? [...setAside] : []
    triesSetAside = false
    return [...(options().newestFirst ? ids.reverse() : ids), ...again]
  }

  async function post(id: number): Promise<Answer> {
    const position = await queue.get(id)
    const answer = position ? await answerTo(position) : 'taken'
    if (answer === 'no answer') return answer
    setAside.delete(id)
    if (answer === 'taken') await queue.remove(id)
    else setAside.add(id)
    return answer
  }

  async function answerTo(position: object): Promise<Answer> {
    const { url = '', params, headers = {}, postTimeoutMs = 60_000 } = options()
    const body = { ...amended({ ...position }), ...params }
    const reply = await http.postJson(url, body, headers, postTimeoutMs)
    const [status, text] = reply.ok ? [200, reply.value] : [reply.status, reply.detail]
    posted.tell({ status, text, body })
    return reply.ok ? answerIn(text) : 'no answer'
  }

  /** Returns how many positions the server has taken. A call while another one sends joins that one. */
  async function send(): Promise<Tried<number, 'no answer'>> {
    isAskedAgain = true
    running ??= sendAll().finally(() => {
      running = undefined
    })
    const sent = await running
    // The app may be closed before the network is back.
    if (!sent.ok) await queue.storeWaiting()
    return sent
  }

  return {
    onPosted: posted.on,
    send,
    amendPosts(amend: typeof amended) {
      amended = amend
    },
    /** Tries the refused positions again, too, until the server refuses one of them once more. */
    sendQueued() {
      triesSetAside = true
      return send()
    },
  }
}

/**
 * The server has taken a position if its `S` begins with a number. A text that isn't JSON may be the login page of a Wi-Fi, and counts as
 * no answer.
 */
function answerIn(text: string): Answer {
  try {
    return /^\d/.test(JSON.parse(text).S) ? 'taken' : 'refused'
  } catch {
    return 'no answer'
  }
}
