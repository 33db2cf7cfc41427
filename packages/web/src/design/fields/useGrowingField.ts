import { watch, type Ref } from 'vue'

/** Fits a bare text field to its text where `field-sizing` can't: also to one that was kept while the field was away. */
export function useGrowingField(
  field: Readonly<Ref<HTMLTextAreaElement | null>>,
  text: Readonly<Ref<string>>,
) {
  if (CSS.supports('field-sizing', 'content')) return
  watch(
    [field, text],
    ([element]) => {
      if (!element) return
      element.style.height = 'auto'
      element.style.height = `${element.scrollHeight}px`
    },
    { flush: 'post' },
  )
}
