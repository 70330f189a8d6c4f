import type { Http } from '../links/http.ts'
import { news } from '../news.ts'
import type { TrackerOptions } from '../senses/backgroundPosition.ts'
import { done, refused, type Tried } from '../tried.ts'

/** The recorded positions that wait to be posted. It outlives the page. */
export type PositionQueue = {
  add(body: object): Promise<void>
  next(newestFirst: boolean): Promise<{ id: number; body: object } | undefined>
  remove(id: number): Promise<void>
  count(): Promise<number>
}

/** Posts one position at a time. It leaves the queue when the server has taken it, and for no other reason. */
export function posting(queue: PositionQueue, http: Http, options: () => TrackerOptions) {
  const posted = news<[reply: { status: number; text: string }]>()
  let running: Promise<Tried<number, 'no answer'>> | undefined
  let isAskedAgain = false

  async function sendAll(): Promise<Tried<number, 'no answer'>> {
    let sent = 0
    do {
      isAskedAgain = false
      for (let next = await oldest(); next; next = await oldest()) {
        if (!(await post(next.body))) return refused('no answer')
        await queue.remove(next.id)
        sent++
      }
    } while (isAskedAgain)
    return done(sent)
  }

  const oldest = async () => (options().url ? queue.next(options().newestFirst ?? false) : undefined)

  async function post(body: object): Promise<boolean> {
    const { url = '', params, headers = {}, postTimeoutMs = 60_000 } = options()
    const reply = await http.postJson(url, { ...body, ...params }, headers, postTimeoutMs)
    posted.tell(reply.ok ? { status: 200, text: reply.value } : { status: reply.status, text: reply.detail })
    return reply.ok
  }

  return {
    onPosted: posted.on,
    /** How many the server took. Asked while it sends, it answers for the run that goes on. */
    send(): Promise<Tried<number, 'no answer'>> {
      isAskedAgain = true
      running ??= sendAll().finally(() => {
        running = undefined
      })
      return running
    },
  }
}
