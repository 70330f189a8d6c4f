// What the carrier's dispatcher says to a driver, in writing or by video.
import { DISPATCHER, type Driver } from './company.ts'
import { type Holdings, nextID } from './holdings.ts'

export function write(holdings: Holdings, driver: Driver, Message: string): void {
  const message = { MessageID: nextID(holdings), ScheduleID: 0, FromID: DISPATCHER.id, Speed: 1 }
  const held = holdings.messages[driver.id] ?? []
  holdings.messages[driver.id] = [{ ...message, Message, MessageRead: false }, ...held]
  holdings.calledUp.push(driver.id)
}

/** Calls all of these drivers into one video room. */
export function callUp(holdings: Holdings, drivers: Driver[], now: number): void {
  const Channel = `springriver-${nextID(holdings)}`
  const CallMessage = `${DISPATCHER.name} would like to see you`
  for (const { id } of drivers) holdings.calls[id] = { Channel, CallMessage, CallTime: now }
}

const ANSWERED = 1

/** The phone reports what became of a call. If the dispatcher has begun another one since, that changes nothing. */
export function takeStatus({ calls }: Holdings, driver: Driver, channel: unknown, status: number): void {
  const call = calls[driver.id]
  if (call?.Channel !== channel) return
  if (status === ANSWERED) call.CallTime = 0
  else delete calls[driver.id]
}
