import type { Services } from './kit'

/** The services as `npm start` and `npm run dev` serve them: they also say where a browser without a position is. */
export const asDemo = (services: Services) =>
  services.get('/demo/position', (c) => c.json({ longitude: 110.55, latitude: 31.25, accuracy: 30 }))
