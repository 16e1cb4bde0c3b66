/** What can only be measured inside a page. It is injected before the page's own scripts. */
const idle = window.requestIdleCallback.bind(window)
const paint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

/** Milliseconds from the start of the page until a field can be typed in */
const usable = (async () => {
  while (!document.querySelector('input:enabled')) await paint()
  return performance.now()
})()

/** The scripts requested before a time, with their transferred bytes */
const scripts = (before = Infinity) =>
  performance
    .getEntriesByType('resource')
    .filter(({ name, startTime }) => name.endsWith('.js') && startTime < before)
    .map(({ name, encodedBodySize }) => ({ name, bytes: encodedBodySize }))

/** Resolves when the page has loaded no further script for a while and is idle. */
async function settled() {
  for (let known = -1; known !== scripts().length;) {
    known = scripts().length
    await new Promise((resolve) => setTimeout(resolve, 400))
    await new Promise((resolve) => idle(resolve))
  }
}

/** Milliseconds from a tap until the next screen shows more than placeholders */
async function tap(touch) {
  const from = location.hash
  const start = performance.now()
  touch()
  while (performance.now() - start < 5000) {
    await paint()
    const screen = document.querySelector('#app main')
    const waits = screen?.querySelector('.waiting, [aria-busy=true], .van-skeleton')
    // An entry that asks a question or calls the shell opens no screen.
    if (location.hash === from && performance.now() - start > 1500) return
    if (location.hash !== from && screen?.textContent.trim() && !waits) return performance.now() - start
  }
}

/** Milliseconds until a text appears on the page so many times, and the longest frame meanwhile */
async function alive(text, times) {
  const start = performance.now()
  let [now, still] = [start, 0]
  while (document.body.innerText.split(text).length <= times) {
    const before = now
    await paint()
    now = performance.now()
    still = Math.max(still, now - before)
  }
  return { time: now - start, still }
}

Object.assign(window, { bench: { paint, usable, scripts, settled, tap, alive } })
