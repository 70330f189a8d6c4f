/** How a step between two pages ended. `go on`: the driver skipped it. `stay`: he must do something else first. */
export type Outcome = 'done' | 'go on' | 'stay'
