import type { Context } from 'hono'
import type { Services } from '../../kit'
import { ground } from './ground'
import { lineFeatures, linePicture } from './lines'
import { themes } from './themes'
import { boxView, picture } from './view'
import { isZoneLayer, zonePicture } from './zones'

/**
 * The map server: the transmission lines as pictures and features, the zoning maps, and a base map of the
 * province for maps without a vendor. Every picture is an SVG, whatever format was requested.
 */
export default function mapServer(services: Services) {
  services.get('/geoserver/gorv/wms', (c) => {
    // Parameter names are case-insensitive; of a repeated one the last wins.
    const query = new Map(
      [...new URL(c.req.url).searchParams].map(([name, value]) => [name.toLowerCase(), value]),
    )
    const param = (name: string) => query.get(name) ?? ''
    const layer = (param('layers') || param('typename')).replace('gorv:', '')
    const filter = param('cql_filter')

    if (param('request') === 'GetFeature') {
      const set = layer.replace('view_pms_dxd_', '')
      return c.json(lineFeatures(set, filter, Number(param('maxfeatures')) || Infinity))
    }
    const view = boxView(param('srs'), param('bbox'), Number(param('width')), Number(param('height')))
    if (!view) return svg(c, picture({ left: 0, top: 0, perX: 1, perY: 1, width: 256, height: 256 }, ''))
    if (layer === 'view_pms_dxd') return svg(c, linePicture(view, filter))
    return svg(c, isZoneLayer(layer) ? zonePicture(view, layer, filter) : picture(view, ''))
  })

  services.get('/geoserver/base/:theme/:zoom/:column/:tile{[0-9]+\\.svg}', (c) => {
    const { theme } = c.req.param()
    const [zoom, column, row] = [c.req.param('zoom'), c.req.param('column'), c.req.param('tile')].map(
      (text) => parseInt(text),
    )
    const tiles = 2 ** zoom
    const known = Object.hasOwn(themes, theme) && zoom >= 0 && zoom <= 20 && column < tiles && row < tiles
    if (!known) return c.notFound()
    return svg(c, ground(theme, zoom, column, row), 7 * 24 * 3600)
  })
}

const svg = (c: Context, text: string, seconds = 3600) =>
  c.body(text, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': `public, max-age=${seconds}` })
