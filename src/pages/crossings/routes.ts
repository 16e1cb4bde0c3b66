import { screen, sheet } from '@/app/services/page-life'

/** Crossings */
export default [
  sheet('/threeSpansDetail'),
  sheet('/stride'),
  sheet('/strideDevice'),
  sheet('/strideDetail'),
  sheet('/strideListNew'),
  sheet('/updateStride'),
  sheet('/strideYhOverview'),
  sheet('/strideYhList'),
  screen('/threeSpans'),
]
