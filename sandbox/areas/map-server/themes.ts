/** The colours of the base map: pale grounds, so that the lines and their marks stand out in sunlight. */
export interface Theme {
  land: string
  beyond: string
  wood: string
  forest: string
  built: string
  house: string
  water: string
  waterText: string
  motorway: string
  casing: string
  text: string
}

/**
 * The other themes start from this one, so a change here also reaches each colour that they do not
 * set themselves.
 */
const macaron: Theme = {
  land: '#fafaf7',
  beyond: '#e8edf2',
  wood: '#e9f2e5',
  forest: '#dfecdb',
  built: '#f0eff3',
  house: '#dbdae4',
  water: '#cbe1f6',
  waterText: '#5c8fc0',
  motorway: '#ffffff',
  casing: '#dbe1e8',
  text: '#2f3e50',
}

/**
 * Sets everything but the text colour, which stays that of macaron.
 */
const normal: Theme = {
  ...macaron,
  land: '#f7f6f1',
  beyond: '#e9ebec',
  wood: '#dcecd0',
  forest: '#cfe4c2',
  built: '#eeece6',
  house: '#e0dcd2',
  water: '#a9d0f0',
  waterText: '#3f7fb8',
  motorway: '#fbe3a6',
  casing: '#d9d3c4',
}

/**
 * The white motorway comes from macaron, as it does in fresh.
 */
const light: Theme = {
  ...macaron,
  land: '#f6f7f9',
  beyond: '#e4e7eb',
  wood: '#eef1f2',
  forest: '#e7ebec',
  built: '#ebedf1',
  house: '#dee1e7',
  water: '#d3dde7',
  waterText: '#7b8b9c',
  casing: '#d5dae1',
  text: '#45505e',
}

const fresh: Theme = {
  ...macaron,
  land: '#f3f8ec',
  beyond: '#e2eae3',
  wood: '#d9edc9',
  forest: '#c9e5b7',
  built: '#eaefe6',
  house: '#d9e2d3',
  water: '#b3dde8',
  waterText: '#3f8b9d',
  casing: '#cfdcc8',
  text: '#2f4a3c',
}

/**
 * The keys are the theme names in the tile route, so adding one here makes its tiles available and
 * renaming one turns its old tiles into 404s.
 */
export const themes: Record<string, Theme> = { macaron, normal, light, fresh }
