import { build, type Plugin, type PreviewServer, preview } from 'vite'

/** Builds the app as it is shipped, or with another `main` in place of its own, and serves it beside the simulated carrier. */
export async function serve(outDir: string, main?: string, plugins: Plugin[] = []): Promise<PreviewServer> {
  const replaced: Plugin = {
    name: 'another main',
    enforce: 'pre',
    load: (id) => (id.endsWith('/src/start/main.ts') ? main : undefined),
  }
  // A dev server that ran before may have set this to "development".
  process.env.NODE_ENV = 'production'
  await build({ logLevel: 'error', build: { outDir }, plugins: [replaced, ...plugins] })
  return preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } })
}

export const addressOf = ({ resolvedUrls }: Pick<PreviewServer, 'resolvedUrls'>) => resolvedUrls!.local[0]
