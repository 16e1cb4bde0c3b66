import { Hono } from 'hono'
import { getCookie } from 'hono/cookie'
import type { Services } from './kit'

/**
 * The services as `npm start` and `npm run dev` serve them: in the phone's time zone, since it asks for its own day,
 * and with a fallback position for a browser that has none.
 */
export const asDemo = (services: Services) =>
  new Hono()
    .use((c, next) => {
      const offset = getCookie(c, 'timezoneOffset')
      if (offset) moveTo(Number(offset))
      return next()
    })
    .get('/demo/position', (c) => c.json({ longitude: 110.55, latitude: 31.25, accuracy: 30 }))
    .route('/', services)

/** Moves this process to a time zone whose clocks are `offset` minutes behind UTC. */
function moveTo(offset: number) {
  for (const zone of Intl.supportedValuesOf('timeZone')) {
    if (new Date().getTimezoneOffset() === offset) return
    process.env.TZ = zone
  }
}

/** The application's page, which then tells its time zone with every request. Its name would take longer to find. */
export const demoPage = (html: string) =>
  html.replace(
    '<head>',
    '$&<script>document.cookie = `timezoneOffset=${new Date().getTimezoneOffset()}`</script>',
  )
