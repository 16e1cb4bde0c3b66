/**
 * A seeded random number generator: the same name always gives the same numbers, so the province is the same
 * on every phone and in every test, and a new line or lake leaves all others where they are.
 */
export function random(name: string) {
  let state = 2166136261
  for (const char of name) state = Math.imul(state ^ char.charCodeAt(0), 16777619)
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/** A number from 0 to 1 for a cell of an endless grid. */
export function hash(x: number, y: number, seed = 0) {
  let mixed = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(seed + 1, 1274126177)
  mixed = Math.imul(mixed ^ (mixed >>> 13), 1274126177)
  mixed = Math.imul(mixed ^ (mixed >>> 16), 2246822519)
  return ((mixed ^ (mixed >>> 15)) >>> 0) / 4294967296
}

const directions = 32
const slopeX = Float64Array.from({ length: directions }, (_, index) =>
  Math.cos((index * 2 * Math.PI) / directions),
)
const slopeY = Float64Array.from({ length: directions }, (_, index) =>
  Math.sin((index * 2 * Math.PI) / directions),
)
const ease = (t: number) => t * t * t * (t * (t * 6 - 15) + 10)

function slope(column: number, row: number, seed: number, dx: number, dy: number) {
  const direction = Math.floor(hash(column, row, seed) * directions)
  return slopeX[direction] * dx + slopeY[direction] * dy
}

function wave(x: number, y: number, seed: number) {
  const column = Math.floor(x)
  const row = Math.floor(y)
  const dx = x - column
  const dy = y - row
  const across = ease(dx)
  const upperLeft = slope(column, row, seed, dx, dy)
  const upper = upperLeft + (slope(column + 1, row, seed, dx - 1, dy) - upperLeft) * across
  const lowerLeft = slope(column, row + 1, seed, dx, dy - 1)
  const lower = lowerLeft + (slope(column + 1, row + 1, seed, dx - 1, dy - 1) - lowerLeft) * across
  return upper + (lower - upper) * ease(dy)
}

/** Gradient noise, about -1 to 1: waves of the given size, each octave half as large, half as high and rotated. */
export function noise(x: number, y: number, size: number, octaves: number, seed = 0) {
  let sum = 0
  let height = 1.4
  for (let octave = 0; octave < octaves; octave++) {
    sum += height * wave(x / size, y / size, seed + octave)
    const turned = x * 0.8 - y * 0.6
    y = x * 0.6 + y * 0.8
    x = turned
    height /= 2
    size /= 2
  }
  return sum
}
