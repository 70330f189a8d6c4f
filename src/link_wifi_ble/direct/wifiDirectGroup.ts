import type { GroupRecord } from '../../platform/links/wifi.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { refused, type Tried } from '../../platform/tried.ts'

export type GroupState = 'INITED' | 'CREATING' | 'CREATED' | 'REMOVING' | 'REMOVED'
type GroupFailure = 'failed' | 'wrong state'

let state: GroupState = 'REMOVED'
let stopListening: Stop | undefined

/** `onState` is called when the phone reports that the group came or went by itself, not for changes that a call from here makes. */
export async function initGroup(onState: (state: GroupState) => void): Promise<Tried<void, GroupFailure>> {
  stopListening?.()
  state = 'INITED'
  if (!phone.wifiDirect) return ABSENT
  stopListening = phone.wifiDirect.onConnected((connected) => {
    state = connected ? 'CREATED' : 'REMOVED'
    onState(state)
  })
  return phone.wifiDirect.init()
}

/** Opens a network of the phone's own, for the engine device to join. */
export async function createGroup(): Promise<Tried<GroupRecord, GroupFailure>> {
  if (state !== 'REMOVED' && state !== 'INITED') return wrongState()
  if (!phone.wifiDirect) return ABSENT
  state = 'CREATING'
  const created = await phone.wifiDirect.createGroup()
  // The phone may have reported meanwhile that the group is gone again.
  if (state === 'CREATING') state = created.ok ? 'CREATED' : 'REMOVED'
  return created
}

export async function removeGroup(): Promise<Tried<void, GroupFailure>> {
  if (state !== 'CREATED') return wrongState()
  if (!phone.wifiDirect) return ABSENT
  state = 'REMOVING'
  const removed = await phone.wifiDirect.removeGroup()
  if (removed.ok) state = 'REMOVED'
  // The phone may have reported meanwhile that the group is gone.
  else if (state === 'REMOVING') state = 'CREATED'
  return removed
}

const ABSENT = refused('failed', 'This phone makes no Wi-Fi Direct groups')
const wrongState = () => refused('wrong state', `Invalid operation for this socket state: ${state}`)
