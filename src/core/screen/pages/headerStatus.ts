import { type Component, shallowRef } from 'vue'

/** In the header of every page, so always in sight. Set by start/; an officer's view takes it away meanwhile. */
export const headerStatus = shallowRef<Component>()

/** The header's button for the carrier's support. */
export const headerHelp = shallowRef<Component>()
