/** Refuses odometers of a day that would end with less than it began with. `end` is 0, or an empty text, while unknown. */
export const backwards = (start: number, end: number): string | false =>
  Number(end) > 0 &&
  Number(start) > Number(end) &&
  'You cannot have an ending odometer less than starting odometer'
