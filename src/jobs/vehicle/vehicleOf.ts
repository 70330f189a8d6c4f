import { notBuilt } from '../../core/notBuilt.ts'

/**
 * The route's truck is this one. Another truck brings all that is its own, empty plate and VIN included; the same one
 * keeps what the driver typed.
 */
export function takeTruck(_assetID: number): void {
  notBuilt('takeTruck')
}

/** As `takeTruck`. 0 is no trailer. */
export function takeTrailer(_assetID: number): void {
  notBuilt('takeTrailer')
}
