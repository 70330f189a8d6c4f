/*
 * Page names and the folders' pages must match exactly; home and login, which no folder lists, are
 * added.
 */
import { expect, test } from 'vitest'
import { PAGE_NAMES } from '../core/screen/pages/pageNames.ts'
import { FOLDERS } from './folders.ts'

test('every page that can be opened has its file', () => {
  const pages = FOLDERS.flatMap(({ pages }) => Object.keys(pages ?? {}))
  expect([...pages, 'home', 'login'].sort()).toEqual([...PAGE_NAMES].sort())
})
