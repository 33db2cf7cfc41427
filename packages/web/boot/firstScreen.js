// Who is signed in sees a screen right after the start: its files are asked for together with those of the start.
;(function loadFirstScreen() {
  var files = FIRST_SCREENS[location.pathname] || [] // written in by the build
  try {
    if (!localStorage.getItem('zandro.token')) return
  } catch (_blocked) {
    return
  }
  files.forEach(function (file) {
    var link = document.createElement('link')
    link.href = file
    if (/\.css$/.test(file)) {
      link.rel = 'preload'
      link.as = 'style'
    } else link.rel = 'modulepreload'
    document.head.append(link)
  })
})()
