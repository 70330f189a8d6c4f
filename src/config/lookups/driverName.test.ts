/*
 * Splits names at a comma, or else by word count: three to five words have two first names, and
 * the seven-word name has three.
 */
import { expect, test } from 'vitest'
import { lte } from '../../records/carrier/lte.ts'
import { getDriverFirstLastName } from './driverName.ts'

test.each([
  ['Ana,Lopez', 'Ana', 'Lopez'],
  ['Lopez', '', 'Lopez'],
  ['Ana Lopez', 'Ana', 'Lopez'],
  ['Ana Maria Lopez', 'Ana Maria', 'Lopez'],
  ['Ana Maria de Lopez', 'Ana Maria', 'de Lopez'],
  ['Ana Maria de la Cruz', 'Ana Maria', 'de la Cruz'],
  ['Ana Maria Luz de la Cruz Lopez', 'Ana Maria Luz', 'de la Cruz Lopez'],
])('%s', (name, first, last) => {
  lte.driverName = name
  expect(getDriverFirstLastName()).toEqual({ first, last })
})
