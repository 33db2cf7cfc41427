/** For the capture phase of something inactive: nothing is followed, sent or heard. */
export function swallowClick(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}
