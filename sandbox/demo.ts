import { createServices } from './services'

/** The services as `npm start` and `npm run dev` serve them: they also say where a browser without a position is. */
export const demoServices = () =>
  createServices().get('/demo/position', (c) => c.json({ longitude: 110.55, latitude: 31.25, accuracy: 30 }))
