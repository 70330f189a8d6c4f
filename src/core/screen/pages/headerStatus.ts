import { type Component, shallowRef } from 'vue'

/** What every page shows in its header, so that the driver always has it in sight. Set up once, by start/. */
export const headerStatus = shallowRef<Component>()

/** The way to the carrier's support, from every page. */
export const headerHelp = shallowRef<Component>()
