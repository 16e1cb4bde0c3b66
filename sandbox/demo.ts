import { Hono } from 'hono'
import { getCookie } from 'hono/cookie'
import type { Services } from './kit'

/** The services as `npm start` and `npm run dev` serve them: in the phone's time zone, since it asks for its own day. */
export const asDemo = (services: Services) =>
  new Hono()
    .use((c, next) => {
      const offset = getCookie(c, 'timezoneOffset')
      if (offset) moveTo(Number(offset))
      return next()
    })
    .route('/', services)

/** Moves this process to a time zone whose clocks are `offset` minutes behind UTC. */
function moveTo(offset: number) {
  for (const zone of Intl.supportedValuesOf('timeZone')) {
    if (new Date().getTimezoneOffset() === offset) return
    process.env.TZ = zone
  }
}

/**
 * The application's page as `npm start` and `npm run dev` serve it. A desktop shows it as wide as a phone; the transform
 * keeps within that width what lies over a screen. Every request tells the time zone, whose name would take longer to
 * find. Whoever is outside the province, or gives no place, stands in its middle.
 */
export const demoPage = (html: string) =>
  html.replace(
    '<head>',
    `$&
    <style>
      @media (min-width: 600px) and (min-height: 560px) and (pointer: fine) {
        html { background: #c3cfdb }
        html body { width: 430px; margin: 0 auto; transform: translate(0) }
      }
    </style>
    <script>
      document.cookie = 'timezoneOffset=' + new Date().getTimezoneOffset()
      const { getCurrentPosition } = Geolocation.prototype
      Geolocation.prototype.getCurrentPosition = function (found, failed, options) {
        const middle = () => found({ coords: { longitude: 110.55, latitude: 31.25, accuracy: 30 } })
        const isInside = ({ longitude: x, latitude: y }) => x > 108 && x < 113.5 && y > 29 && y < 33.5
        getCurrentPosition.call(this, (at) => (isInside(at.coords) ? found(at) : middle()), middle, options)
      }
    </script>`,
  )
