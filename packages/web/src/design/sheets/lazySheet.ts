import { defineComponent, h, nextTick, ref, shallowRef, watch, type Component } from 'vue'
import { isLoadFailure, rethrowUnless } from '@/platform/failures'
import { useToast } from '@/stores/toasts'

/** Fetches a component that the user has asked for; when its code can't be had, says so and gives nothing. */
export async function loadOnDemand<Loaded extends Component>(load: () => Promise<{ default: Loaded }>) {
  try {
    return (await load()).default
  } catch (failure) {
    rethrowUnless(failure, isLoadFailure)
    useToast().error('Das ließ sich gerade nicht laden. Versuch es nochmal, oder lade die Seite neu.')
    return undefined
  }
}

/**
 * A sheet or menu, opened by `v-model`, whose code is fetched at its first opening. It is mounted closed and opens a
 * moment later, so it fills its form and moves in as at every other opening.
 */
export function lazySheet<Sheet extends Component>(load: () => Promise<{ default: Sheet }>): Sheet {
  const standIn: Component = defineComponent({
    name: 'LazySheet',
    inheritAttrs: false,
    props: { modelValue: Boolean },
    emits: ['update:modelValue'],
    setup(props, { attrs, emit, slots }) {
      const sheet = shallowRef<Component>()
      const isMounted = ref(false)
      const setOpen = (open: boolean) => emit('update:modelValue', open)

      async function fetchSheet() {
        sheet.value = await loadOnDemand(load)
        if (!sheet.value) return setOpen(false)
        await nextTick()
        isMounted.value = true
      }
      watch(
        () => props.modelValue && !sheet.value,
        (isWanted) => (isWanted ? fetchSheet() : undefined),
        { immediate: true },
      )

      return () =>
        sheet.value &&
        h(
          sheet.value,
          { ...attrs, modelValue: isMounted.value && props.modelValue, 'onUpdate:modelValue': setOpen },
          slots,
        )
    },
  })
  return standIn as Sheet
}
