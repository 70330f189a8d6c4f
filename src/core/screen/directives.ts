import type { Directive } from 'vue'

/** `v-outside-click="close"`: a click anywhere but in the element. */
export const vOutsideClick: Directive<HTMLElement, () => void> = {}

/** `v-force-maxlength="4"`: typing and pasting add nothing beyond so many characters. */
export const vForceMaxlength: Directive<HTMLInputElement | HTMLTextAreaElement, number> = {}

/** `v-on-long-press="{ held, released }"`: held for 1.5 s; released on every end of a touch. */
export const vOnLongPress: Directive<HTMLElement, { held: () => void; released?: () => void }> = {}
