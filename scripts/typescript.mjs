// @ts-check
// Lets every Node that the app's tools run on read TypeScript: node --import ./scripts/typescript.mjs scripts/bench.ts
import { readFileSync } from 'node:fs'
import { register } from 'node:module'
import { isMainThread } from 'node:worker_threads'
import typescript from 'typescript'

const { ModuleKind, ScriptTarget } = typescript
const compilerOptions = { target: ScriptTarget.ES2023, module: ModuleKind.ESNext, inlineSourceMap: true }

// Node calls `load` in a thread of its own.
if (isMainThread) register(import.meta.url)

/** @type {import('node:module').LoadHook} */
export async function load(url, context, next) {
  if (!url.endsWith('.ts')) return next(url, context)
  const text = readFileSync(new URL(url), 'utf8')
  const { outputText } = typescript.transpileModule(text, { compilerOptions, fileName: url })
  return { format: 'module', source: outputText, shortCircuit: true }
}
