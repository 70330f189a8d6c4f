import type { Http } from '../links/http.ts'
import { news } from '../news.ts'
import type { PostReply, QueuedPosition, TrackerOptions } from '../senses/backgroundPosition.ts'
import { done, refused, type Tried } from '../tried.ts'

/** The recorded positions that wait to be posted. It outlives the page. */
export type PositionQueue = {
  /** Answers with its id: each is greater than those before. */
  add(body: object): Promise<number>
  /** Oldest first. */
  ids(): Promise<number[]>
  /** Undefined for one that nobody can read any more. */
  get(id: number): Promise<object | undefined>
  remove(id: number): Promise<void>
  count(): Promise<number>
}

/** The latest ones may still be in memory. */
export type QueueInHand = PositionQueue & { storeWaiting(): Promise<void> }

type Answer = 'taken' | 'refused' | 'no answer'

/** Posts one position at a time. It leaves the queue when the server has taken it, and for no other reason. */
export function posting(queue: QueueInHand, http: Http, options: () => TrackerOptions) {
  const posted = news<[reply: PostReply]>()
  /** One with a key that is no longer good would hold up the others for ever. The longest-waiting comes first. */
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

  /** How many the server took. Asked while it sends, it answers for the run that goes on. */
  async function send(): Promise<Tried<number, 'no answer'>> {
    isAskedAgain = true
    running ??= sendAll().finally(() => {
      running = undefined
    })
    const sent = await running
    // The page may end before the network is back.
    if (!sent.ok) await queue.storeWaiting()
    return sent
  }

  return {
    onPosted: posted.on,
    send,
    amendPosts(amend: typeof amended) {
      amended = amend
    },
    /** Also those that the server has refused, until it refuses one again. */
    sendQueued() {
      triesSetAside = true
      return send()
    },
  }
}

/** The server's yes has an `S` that begins with a number. What isn't JSON may be the login page of a Wi-Fi. */
function answerIn(text: string): Answer {
  try {
    return /^\d/.test(JSON.parse(text).S) ? 'taken' : 'refused'
  } catch {
    return 'no answer'
  }
}
