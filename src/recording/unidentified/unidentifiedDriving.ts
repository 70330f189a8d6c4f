import { notBuilt } from '../../core/notBuilt.ts'

/** Looks through the engine's records for driving that the driver's log doesn't tell. */
export async function getUnassignedDrivingFromLocal(_assetid: number): Promise<void> {
  notBuilt('getUnassignedDrivingFromLocal')
}

/** Turns on-duty time since the app's start into driving, where the engine's records show it. */
export async function updateOnDutyToDrivingSinceStart(): Promise<void> {
  notBuilt('updateOnDutyToDrivingSinceStart')
}
