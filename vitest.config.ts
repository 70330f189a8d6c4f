import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** The long ones begin first, so that the others run beside them: `sim/` tells whole days and weeks. */
class LongFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = ({ moduleId }: TestSpecification) => moduleId.includes('/sim/')
    const sorted = await super.sort(files)
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

const TESTS = ['src/**/*.test.ts', 'sim/**/*.test.ts', 'scripts/**/*.test.ts']
/** Moves the machine to other time zones, which only a process of its own can. */
const CLOCK = 'src/core/time/clock.test.ts'

export default defineConfig({
  plugins: [vue()],
  test: {
    projects: [
      { extends: true, test: { name: 'threads', include: TESTS, exclude: [CLOCK], pool: 'threads' } },
      { extends: true, test: { name: 'clock', include: [CLOCK], pool: 'forks' } },
    ],
    sequence: { sequencer: LongFirst },
    // What a run has compiled, the next one finds under `node_modules`, by its content.
    experimental: { fsModuleCache: true },
    silent: 'passed-only',
    // Only ends a test that hangs. No test has a limit of its own: a busy machine is many times slower.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
