/**
 * How a step between two pages ended. `go on`: the driver skipped it. `declined`: he has said that it isn't needed. `stay`: he must do
 * something else first.
 */
export type Outcome = 'done' | 'declined' | 'go on' | 'stay'
