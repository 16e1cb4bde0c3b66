/**
 * The browser's stand-in for the shell's store of offline patrols: the same responses, from its own database. Instead
 * of the phone's recording screen, each call of `recordPatrol` adds a sample patrol.
 */
import { run, type Row } from './browser-database'

const database = 'OffRecord.db'
const json = (data: Row[]) => JSON.stringify({ data })

/**
 * The whole result is page 0, so a later page is empty and ends the list. The left join keeps
 * patrols without photos, and `total` gives them 0 where `sum` would give null. Times are compared
 * as text, which works because they run from year to second.
 */
const patrols = (sent: 0 | 1) => async (page: number, start: string, end: string) =>
  json(
    page
      ? []
      : await run(database, [
          [
            `SELECT patrols.*, count(pic_id) AS ins_pic_numone, total(pic_status = 1) AS sussessImg,
               total(pic_status = 0) AS failImg
             FROM patrols LEFT JOIN photos ON pic_ins_id = ins_id
             WHERE ins_status = ? AND ins_record_createtime BETWEEN ? AND ?
             GROUP BY ins_id ORDER BY ins_record_createtime DESC`,
            [[sent, start, end]],
          ],
        ]),
  )

export const recodeList = patrols(0)
export const recodeListDown = patrols(1)

/**
 * The ids travel as one JSON text that `json_each` unpacks, so a single placeholder serves a list
 * of whatever length.
 */
export const photoList = async (records: string[], start: string, end: string) =>
  json(
    await run(database, [
      [
        `SELECT * FROM photos WHERE pic_ins_id IN (SELECT value FROM json_each(?)) AND create_time BETWEEN ? AND ?`,
        [[JSON.stringify(records), start, end]],
      ],
    ]),
  )
export const photoListDown = photoList

/**
 * The text '1' is stored as a number, because the column is declared INTEGER; `recodeListDown`
 * then finds the patrol.
 */
export const updataRecodeStatus = async (sent: '1', record: string) => {
  await run(database, [['UPDATE patrols SET ins_status = ? WHERE ins_id = ?', [[sent, record]]]])
}

/**
 * One statement is run per photo within a single transaction.
 */
export const updataImgStatus = async (sent: '1', photos: string[]) => {
  await run(database, [
    ['UPDATE photos SET pic_status = ? WHERE pic_id = ?', photos.map((photo) => [sent, photo])],
  ])
}

/** Kind, line, its name, tower, its number, longitude, latitude, summary */
const samples = [
  ['1', 'L014', '500kV云临线', 'L014-005', '#005', '110.70138', '31.21505', '塔材齐全，绝缘子无破损。'],
  ['2', 'L027', '220kV城南一线', 'L027-003', '#003', '110.7216', '31.1874', '大风后特巡，防振锤无移位。'],
  ['5', 'L029', '110kV新集线', 'L029-011', '#011', '110.8123', '31.2461', '通道内新栽杨树三棵，已告知户主。'],
]
let samplesTaken = 0

export async function recordPatrol() {
  const [kind, line, lineName, tower, towerName, lng, lat, summary] = samples[samplesTaken++ % samples.length]
  const now = new Date()
  // `toISOString` writes UTC, so the offset is taken off first: at UTC+8 it is -480 minutes, which
  // adds eight hours and makes the text local time.
  const time = new Date(now.getTime() - now.getTimezoneOffset() * 60_000)
    .toISOString()
    .slice(0, 19)
    .replace('T', ' ')
  const id = `offline-${now.getTime()}`
  const address = `${lineName}${towerName}附近`
  const photos = ['杆塔全貌', '绝缘子', '通道环境'].map((subject, index) => [
    `${id}-${index + 1}`,
    id,
    drawing(subject, lineName + towerName, index),
    lineName,
    towerName,
    address,
    time,
  ])
  // Both inserts share a transaction, so a patrol is not saved without its photos. No columns are
  // named: the values must keep the order of the schema, where the literal 0 is the status.
  await run(database, [
    [
      'INSERT INTO patrols VALUES (?, ?, ?, ?, ?, ?, ?, ?, 0, ?, ?, ?)',
      [[id, line, lineName, tower, towerName, kind, time, summary, lng, lat, address]],
    ],
    ['INSERT INTO photos VALUES (?, ?, ?, ?, ?, ?, ?, 0)', photos],
  ])
  alert(`已生成一条离线巡视示例：${lineName}${towerName}，照片${photos.length}张`)
}

/** A picture of a tower on a hill, as bare Base64 text */
function drawing(subject: string, place: string, zoom: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const context = canvas.getContext('2d')!
  const sky = context.createLinearGradient(0, 0, 0, 480)
  sky.addColorStop(0, '#8fbbe0')
  sky.addColorStop(1, '#eef4f8')
  context.fillStyle = sky
  context.fillRect(0, 0, 640, 480)
  context.fillStyle = '#6f9a63'
  context.beginPath()
  // The centre lies below the picture, so only the top of the ellipse shows, from y = 350 down. An
  // angle of 7 exceeds a full turn and closes it.
  context.ellipse(320, 520, 520, 170, 0, 0, 7)
  context.fill()

  context.save()
  // With the origin at the tower's foot, scaling grows it upwards from the hill. The third photo
  // has a scale of 1.8: 250 becomes 450, so the top is cut off.
  context.translate(320, 390)
  context.scale(1 + zoom * 0.4, 1 + zoom * 0.4)
  context.strokeStyle = '#44505c'
  context.lineWidth = 4
  context.stroke(
    new Path2D(
      'M-40 0-10-250H10L40 0M-34-50 26-120M34-50-26-120M-26-120 17-190M26-120-17-190M-90-190H90M-70-235H70',
    ),
  )
  context.lineWidth = 1.5
  context.stroke(
    new Path2D(
      'M-400-150Q-240-130-90-186M90-186Q240-130 400-150M-400-195Q-240-180-70-231M70-231Q240-180 400-195',
    ),
  )
  // Puts the origin and scale back, or the caption would be moved and enlarged as well.
  context.restore()

  context.fillStyle = '#fff'
  context.font = '22px sans-serif'
  context.fillText(`${place} ${subject}`, 100, 456)
  return canvas.toDataURL('image/jpeg', 0.7).split(',')[1]
}
