const PAUSE_MS = 1000

/** When a letter was last typed on a button. */
let typedAt = -PAUSE_MS

/** Tab also leads to the buttons between fields. Of words meant for the next field, the blank would press one, and delete a row. */
document.addEventListener('keydown', (event) => {
  const { target, key, timeStamp } = event
  if (!(target instanceof HTMLButtonElement) || !target.matches('.e-icon-button')) return
  if (key.length === 1 && key !== ' ') typedAt = timeStamp
  else if ([' ', 'Enter'].includes(key) && timeStamp - typedAt < PAUSE_MS) event.preventDefault()
})
