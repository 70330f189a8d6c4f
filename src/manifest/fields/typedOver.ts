import { nextTick, reactive } from 'vue'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { withoutQuotes } from '../../core/text/texts.ts'

/**
 * What the driver types on a page lies over what is known, until it is saved. A field that he leaves alone shows, and
 * keeps, what the carrier or the engine says meanwhile.
 */
export function typedOver<Known extends object>(known: () => Known) {
  const typed = reactive<Partial<Known>>({}) as Partial<Known>

  function type<Name extends keyof Known>(name: Name, value: Known[Name]): void {
    typed[name] = value
    if (typeof value !== 'string' || !/['"]/.test(value)) return
    showToast('Invalid Character.', 'short', 'top')
    // The field must have shown the character to take it away.
    void nextTick().then(() => Object.assign(typed, { [name]: withoutQuotes(value) }))
  }

  return {
    typed,
    shown: <Name extends keyof Known>(name: Name): Known[Name] => typed[name] ?? known()[name],
    /** For a `TextField`: `v-bind="fieldOf('truckLicense')"`. */
    fieldOf: <Name extends keyof Known>(name: Name) => ({
      modelValue: typed[name] ?? known()[name],
      'onUpdate:modelValue': (value: Known[Name]) => type(name, value),
    }),
    forget(...names: (keyof Known)[]): void {
      for (const name of names) delete typed[name]
    },
  }
}
