/**
 * A delivery replaces the files of the version before. A phone that still runs that one, or has its page in the cache,
 * then finds those gone that it hasn't loaded yet, and nothing but a restart helps. `App` offers it.
 */
import { ref } from 'vue'
import { withTimeout } from '@/shell'

/** Loads the page anew. It is an object's function so that a test can go on without that. */
export const application = { restart: () => window.location.reload() }

/** Another version has been delivered than the one that runs here. */
export const isReplaced = ref(false)

/** The script that a page starts with: its name changes with every version. */
const firstScript = (page: Document) => page.querySelector('script[type=module][src]')?.getAttribute('src')

async function readVersion() {
  // Past every cache, and into it: this is the page that a restart will find.
  const response = await fetch(location.href, { cache: 'reload' })
  const delivered = firstScript(new DOMParser().parseFromString(await response.text(), 'text/html'))
  if (delivered && delivered !== firstScript(document)) isReplaced.value = true
}

/** Returns why a file of the application could not be loaded: there is a new version, or no connection. */
export async function whyNotLoaded() {
  if (!isReplaced.value) await withTimeout(5000, readVersion()).catch(() => {})
  return isReplaced.value ? '应用已更新，请重新启动' : '请检查网络'
}

// Every failed `import()` is announced here. A file that is loaded in another way asks for itself.
window.addEventListener('vite:preloadError', () => void whyNotLoaded())
