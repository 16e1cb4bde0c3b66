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
      const zone = getCookie(c, 'timeZone')
      if (zone && zone !== process.env.TZ) process.env.TZ = zone
      return next()
    })
    .get('/demo/position', (c) => c.json({ longitude: 110.55, latitude: 31.25, accuracy: 30 }))
    .route('/', services)

/** The application's page, which then names its time zone with every request */
export const demoPage = (html: string) =>
  html.replace(
    '<head>',
    '$&<script>document.cookie = `timeZone=${Intl.DateTimeFormat().resolvedOptions().timeZone}`</script>',
  )
