import type { Services } from './kit'

/** The services as `npm start` and `npm run dev` serve them: with a fallback position for a browser that has none. */
export const asDemo = (services: Services) =>
  services.get('/demo/position', (c) => c.json({ longitude: 110.55, latitude: 31.25, accuracy: 30 }))
