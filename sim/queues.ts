// For tests of a part that asks for all queues, without the whole app around it.
import { registerQueues } from '../src/core/queues.ts'
import { FOLDERS } from '../src/start/folders.ts'

for (const { queues = [] } of FOLDERS) registerQueues(queues)
