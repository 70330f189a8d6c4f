import { nextTick, reactive } from 'vue'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { withoutQuotes } from '../../core/text/texts.ts'

/**
 * The fields of a page show what is known, until the driver types something else. Only what he has typed is saved.
 * Example: he types a trailer, and meanwhile the carrier corrects the truck's plate. The page shows the new plate, and
 * saving leaves it alone.
 */
export function typedOver<Known extends object>(known: () => Known) {
  const typed = reactive<Partial<Known>>({}) as Partial<Known>

  function type<Name extends keyof Known>(name: Name, value: Known[Name]): void {
    typed[name] = value
    if (typeof value !== 'string' || !/['"]/.test(value)) return
    showToast('Invalid Character.', 'short', 'top')
    // A field takes a character away only after it has shown it.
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
