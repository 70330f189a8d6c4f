/** Of what lies between two pages: the driver did it, did without it, or has to do something else first. */
export type Outcome = 'done' | 'go on' | 'stay'
