// Runs in the page's head before the first paint, as plain script without imports. It sets what the appearance
// store sets later, from the same stored record, so that the page never changes its looks while it starts.
;(function applyAppearanceBoot() {
  var root = document.documentElement

  function stored(key) {
    try {
      return localStorage.getItem(key)
    } catch (_blocked) {
      return null
    }
  }

  function recordOf(text) {
    // Gives an object for any input, so that fields can be read without checks. Nothing stored
    // parses to null and ends as {}, like a list or broken JSON.
    try {
      var value = JSON.parse(text)
      return value && typeof value === 'object' && !Array.isArray(value) ? value : {}
    } catch (_unreadable) {
      return {}
    }
  }

  function matches(query) {
    try {
      return matchMedia(query).matches === true
    } catch (_unknown) {
      return false
    }
  }

  // A false value takes the attribute away, which lets callers pass `condition && 'value'`.
  function mark(name, value) {
    if (value) root.setAttribute(name, value)
    else root.removeAttribute(name)
  }

  // Older versions kept the theme among the settings.
  function olderTheme() {
    var theme = recordOf(stored('zandro.settings')).theme
    return theme === 'dark' || theme === 'system' ? { theme: theme } : {}
  }

  function nearestScale(wanted) {
    var best = 100
    ;[90, 100, 110, 125, 150].forEach(function (scale) {
      // Strictly nearer, so a tie keeps the earlier best: 105 is as far from 110 as from 100 and
      // stays at 100.
      if (Math.abs(scale - wanted) < Math.abs(best - wanted)) best = scale
    })
    return best
  }

  var text = stored('zandro.appearance')
  // The older place counts only when there is no record at all; an unreadable one means defaults.
  var prefs = text === null ? olderTheme() : recordOf(text)

  // Any value but these two, also a missing one, leaves the choice to the system.
  var followsTheme = prefs.theme !== 'light' && prefs.theme !== 'dark'
  var dark = followsTheme ? matches('(prefers-color-scheme: dark)') : prefs.theme === 'dark'
  var followsContrast = prefs.contrast !== 'normal' && prefs.contrast !== 'more'
  var moreContrast = followsContrast ? matches('(prefers-contrast: more)') : prefs.contrast === 'more'
  // Either side is enough: the stored setting can add calm, but can't undo the system's wish for
  // it.
  var calm = prefs.motion === 'reduce' || matches('(prefers-reduced-motion: reduce)')

  mark('data-theme', dark ? 'dark' : 'light')
  mark('data-contrast', moreContrast && 'more')
  mark('data-motion', calm && 'reduce')
  mark('data-links', prefs.underlineLinks === true && 'underline')
  mark('data-focus', prefs.strongFocus === true && 'strong')
  mark('data-targets', prefs.largeTargets === true && 'large')
  mark('data-reading', prefs.easyReading === true && 'easy')

  // A stored 120 is nearest to 125 and becomes "1.25"; text, NaN or infinity count as 100.
  var scale = typeof prefs.textScale === 'number' && isFinite(prefs.textScale) ? prefs.textScale : 100
  root.style.setProperty('--text-scale', String(nearestScale(scale) / 100))

  var accent = stored('zandro.accent')
  var accents = ['gold', 'himmel', 'tiefblau', 'indigo', 'lavendel', 'flieder', 'beere', 'rose', 'kirsche']
  // Stored as bare text, not JSON. A name outside the list sets nothing, so the page keeps its
  // default accent.
  if (accents.indexOf(accent) >= 0) root.setAttribute('data-accent', accent)
})()
