import { screen } from '@/app/services/page-life'

/** Keep-watch tasks */
export default [
  screen('/squatTask'),
  screen('/keepWatchCreate'),
  screen('/changeInformation'),
  screen('/SquatDeatil'),
  screen('/MySquat'),
  screen('/SquatReacordList'),
  screen('/SquatReacoDeatil'),
  screen('/SquatGoUp'),
]
