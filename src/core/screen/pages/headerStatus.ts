import { type Component, shallowRef } from 'vue'

/**
 * Shown in the header of every page, so that the driver always has it in sight. Set by start/; an officer's view takes it away meanwhile.
 */
export const headerStatus = shallowRef<Component>()

/** The header's button for the carrier's support. */
export const headerHelp = shallowRef<Component>()
