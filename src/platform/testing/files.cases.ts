/*
 * Holds a table of checks that any implementation of `Files` can be run against. Each case works
 * through the `Files` it is handed and resolves to a plain value, for the caller to compare with
 * `gives`. Two helpers turn answers into strings, a failure into its `why`, so that one array can
 * show texts and failures side by side.
 */
import type { FileFailure, Files } from '../storage/files.ts'

type Case = { does: string; run(files: Files): Promise<unknown>; gives: unknown }

/**
 * Drops the value of a success, so that calls with different results, such as `stat` and `remove`,
 * can be compared alike.
 */
const why = async (answer: Promise<{ ok: true } | { ok: false; why: FileFailure }>) => {
  const result = await answer
  return result.ok ? 'done' : result.why
}
const read = async (files: Files, path: `storage/${string}`) => {
  const text = await files.readText(path)
  return text.ok ? text.value : text.why
}

/** What files do on every phone, real or simulated. Each case begins with an empty folder `storage/case`. */
export const FILE_CASES: Case[] = [
  {
    does: 'a whole write makes its folders and replaces what was there',
    // The second text is the shorter one: if a write didn't cut the file, the end of the first
    // would show. Its é and its truck take several bytes in UTF-8, so a wrong encoding shows too.
    async run(files) {
      await files.write('storage/case/logs/may.txt', 'a longer text than the next')
      await files.write('storage/case/logs/may.txt', 'Montréal 🚚')
      return read(files, 'storage/case/logs/may.txt')
    },
    gives: 'Montréal 🚚',
  },
  {
    does: 'nobody has to wait: calls take effect in the order in which they were made',
    async run(files) {
      // None of the twelve calls up to the last `append` is awaited. The copy is asked for between
      // the 9 and the "!", so it must hold all ten digits but not the "!".
      files.write('storage/case/log.txt', '0')
      for (let line = 1; line < 10; line++) files.append('storage/case/log.txt', String(line))
      files.copy('storage/case/log.txt', 'storage/case/copy.txt')
      files.append('storage/case/log.txt', '!')
      return [await read(files, 'storage/case/log.txt'), await read(files, 'storage/case/copy.txt')]
    },
    gives: ['0123456789!', '0123456789'],
  },
  {
    does: 'a folder is listed with what lies in it, hundreds of files too',
    async run(files) {
      await files.makeFolder('storage/case/deep/deeper')
      // File n holds n characters, so "299" must have the size 299. The writes aren't awaited:
      // `list` must still count all 300 files and the folder `deeper`, which makes 301.
      for (let number = 0; number < 300; number++)
        files.write(`storage/case/deep/${number}`, 'x'.repeat(number))
      const list = await files.list('storage/case/deep')
      if (!list.ok) return list.why
      const last = list.value.find(({ name }) => name === '299')!
      return [list.value.length, list.value.filter(({ isFolder }) => isFolder).length, last.size]
    },
    gives: [301, 1, 299],
  },
  {
    does: 'a moved folder is whole in its new place and gone from the old one',
    async run(files) {
      await files.write('storage/case/old/a/b.txt', 'b')
      await files.write('storage/case/old/c.txt', 'c')
      // The folder `new` doesn't exist yet, so the move has to make it.
      await files.move('storage/case/old', 'storage/case/new/name')
      return [
        await read(files, 'storage/case/new/name/a/b.txt'),
        await read(files, 'storage/case/new/name/c.txt'),
        await why(files.stat('storage/case/old')),
      ]
    },
    gives: ['b', 'c', 'missing'],
  },
  {
    does: 'a moved file takes the place of another',
    async run(files) {
      await files.write('storage/case/new.txt', 'new')
      await files.write('storage/case/log.txt', 'old')
      await files.move('storage/case/new.txt', 'storage/case/log.txt')
      return [await read(files, 'storage/case/log.txt'), await why(files.stat('storage/case/new.txt'))]
    },
    gives: ['new', 'missing'],
  },
  {
    does: 'what is missing is not what can not be read',
    async run(files) {
      await files.write('storage/case/file', '')
      // The answers keep the order of the calls. The last three paths exist but are of the wrong
      // kind: a folder read as text, a file listed, and a file used as a folder.
      return Promise.all([
        why(files.readBytes('storage/case/nothing')),
        why(files.list('storage/case/nothing')),
        why(files.remove('storage/case/nothing')),
        why(files.copy('storage/case/nothing', 'storage/case/copy')),
        why(files.readText('storage/case')),
        why(files.list('storage/case/file')),
        why(files.write('storage/case/file/inside', '')),
      ])
    },
    gives: ['missing', 'missing', 'missing', 'missing', 'unreadable', 'unreadable', 'unreadable'],
  },
]
