// Speaks up when the app itself can't be loaded or started, and goes on by itself when the server answers again.
;(function () {
  var RELOADED = 'zandro.boot.reloaded'
  var failed = false

  /** The loading dots, as long as nothing of the app is seen. */
  function dots() {
    return document.querySelector('#boot:not(.boot-done)')
  }

  function say(text) {
    var boot = dots()
    if (!boot) return
    boot.classList.add('boot-failed')
    boot.removeAttribute('aria-label')
    boot.textContent = text
  }

  /** Asks with HEAD: a GET would be answered by the service worker, from what it keeps. */
  function serverAnswers() {
    return fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
      function (answer) {
        return answer.ok
      },
      function () {
        return false
      },
    )
  }

  function waitForServer() {
    say('Der Server ist gerade nicht erreichbar. Sobald er wieder antwortet, geht es von selbst weiter.')
    setTimeout(function () {
      serverAnswers().then(function (answers) {
        if (answers) location.reload()
        else waitForServer()
      })
    }, 3000)
  }

  /** With a server that answers, one fresh load gets past a new version; a second failure is said, not repeated. */
  function reloadOnce() {
    try {
      if (!sessionStorage.getItem(RELOADED)) {
        sessionStorage.setItem(RELOADED, '1')
        location.reload()
        return
      }
    } catch (_blocked) {
      // Without storage nothing tells a first reload from the next: don't begin.
    }
    say('Vandrel konnte nicht starten. Lade die Seite neu oder versuche es in einem anderen Browser.')
  }

  function fail() {
    if (failed) return
    failed = true
    serverAnswers().then(function (answers) {
      if (answers) reloadOnce()
      else waitForServer()
    })
  }

  addEventListener('boot-failed', fail)
  addEventListener(
    'error',
    function (event) {
      var tag = event.target && event.target.tagName
      // What was only fetched ahead is asked for again by whoever needs it.
      if (dots() && (tag === 'SCRIPT' || (tag === 'LINK' && event.target.rel === 'stylesheet'))) fail()
    },
    true,
  )
})()
