/** Which value has which colour in the weather pictures. */
export interface Scale {
  caption: string
  colours: readonly string[]
  /** The values at the edges of the colours, from the left */
  marks: readonly (string | number)[]
}

const scale = (caption: string, colours: string, marks: string): Scale => ({
  caption,
  colours: colours.split(' '),
  marks: marks.split(' '),
})

export const radar = scale(
  '雷达回波（dBZ）',
  '#9BE7F4 #4FC3F7 #1E88E5 #43D15B #1FA33B #0B7A2A #FFEB3B #F9A825 #F4511E #D50000 #AD1457',
  '10 15 20 25 30 35 40 45 50 55 60',
)
export const gale = scale(
  '风速（m/s）',
  '#E3F2FD #A5D6F7 #5CB3F0 #4CC38A #F7D94C #F59E2E #E5532D #A3195B',
  '0 5.5 8 10.8 13.9 17.2 20.8 24.5',
)
export const rainfall = scale(
  '降雨量（mm）',
  '#C5F2C0 #6FD56B #2BA84A #63B8FF #1565D8 #C23BE0 #7A0F4E',
  '0.1 1 2.5 5 10 20 40',
)

const edges = [
  -15, -10, -8, -6, -4, -2, 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30, 32, 34, 35, 37, 40, 45,
]
const bands = (
  '#6F37D6 #5131DD #0033C9 #0B48FF #3366FF #6088FF #95AFFF #BFCFFF #B0D8F9 #64C9FB #09DFF7 #24D9C7 #04B5B0 #068765 ' +
  '#03B363 #2FBF01 #35D802 #41FF05 #96FF00 #D2FF00 #ECF812 #FFF600 #FFD800 #FF8400 #FF4400 #E80000 #B90202'
).split(' ')

/** The bands between the lowest and the highest temperature; before they are known, none */
export function temperature(lowest?: number, highest?: number): Scale {
  const caption = '温度（℃）'
  if (!Number.isFinite(lowest) || !Number.isFinite(highest)) return { caption, colours: [], marks: [] }
  const within = (band: number) => Math.min(Math.max(band, 0), bands.length - 1)
  const first = within(edges.filter((edge) => edge < lowest!).length - 1)
  const end = within(edges.filter((edge) => edge <= highest!).length - 1) + 1
  return { caption, colours: bands.slice(first, end), marks: edges.slice(first, end + 1) }
}
