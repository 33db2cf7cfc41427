// Fades the loading dots out as soon as the app has rendered its first element.
;(function fadeBootIndicator() {
  var indicator = document.getElementById('boot')
  var app = document.getElementById('app')
  if (!indicator || !app) return

  var watcher = new MutationObserver(function () {
    if (!app.firstElementChild) return
    watcher.disconnect()
    indicator.classList.add('boot-done')
    setTimeout(function () {
      indicator.remove()
    }, 400)
  })
  watcher.observe(app, { childList: true })
})()
