import { LAST_SERVER_ID, referenceLists, TRUCK } from '../../records/carrier/referenceLists.ts'

/** A truck that was made on the phone gets another id from the carrier: the pairing would name none. */
export const trucksToPair = () =>
  referenceLists.assetList.filter(({ AT, ID }) => AT === TRUCK && ID > 0 && ID <= LAST_SERVER_ID)
