/** Why an odometer is refused: the day would end before it began. 0 is not known yet, and an emptied field holds none. */
export const backwards = (start: number, end: number): string | false =>
  Number(end) > 0 &&
  Number(start) > Number(end) &&
  'You cannot have an ending odometer less than starting odometer'
