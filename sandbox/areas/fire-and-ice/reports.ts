/*
 * Lists the warning reports, marks them as read and produces their PDF files on request. No file
 * is stored: the list gives a path made from the report's id, and a request for that path finds
 * the report again and draws its page from the current data. The read mark is written to the
 * shared report object, so the list shows it from then on.
 */
import { endpoints, ok, paged, refused, type Services, type World } from '../../kit'
import { between } from '../alarms/times'
import { addPictures } from '../common/pictures'
import { reportsOf, reportTypes } from './state'

/**
 * Used in both directions, to announce the path and to recognise it, so a change to the pattern
 * keeps the two in step.
 */
const fileOf = (id: string) => `warning-reports/${id}.pdf`

/** The warning reports and their files. */
export function reports(services: Services, world: World) {
  const { get } = endpoints(services, '/kavoSdgz/report')

  get('findPage', (fields) => {
    const found = reportsOf(world).filter(
      ({ at, type, source }) =>
        between(at, fields.beginTime, fields.endTime) &&
        (!fields.fileType || type === fields.fileType) &&
        (!fields.fileRange || source === fields.fileRange),
    )
    return paged(found, fields, ({ id, name, type, source, at, covers, read }) => ({
      keyId: id,
      fileName: name,
      fileType: type,
      fileTypeName: reportTypes[type],
      fileRange: source,
      updateDate: at,
      amaranDate: covers[0],
      amaranEndDate: covers[1],
      filePreviewPath: fileOf(id),
      oss_status: '1',
      remark: read ? '1' : '',
    }))
  })

  get('updateFlag', ({ keyId }) => {
    const report = reportsOf(world).find(({ id }) => id === keyId)
    if (!report) return refused('报告不存在')
    // Changes the report in the state itself. The next page then carries remark '1' for it, and
    // marking it twice does no harm.
    report.read = true
    return ok()
  })

  addPictures(services, 'warning-reports/', (key) => {
    // The id is not parsed out of the key. Each report's path is built and compared, so a key that
    // fits no report ends in a 404.
    const report = reportsOf(world).find(({ id }) => fileOf(id) === key)
    if (!report) return new Response('', { status: 404 })
    const lines = [
      report.name,
      `预报时段：${report.covers.join('至')}`,
      '西北部山区线路有轻到中度覆冰，请加强观测。',
    ]
    return new Response(pdfOf(lines), { headers: { 'Content-Type': 'application/pdf' } })
  })
}

/** One page with these lines, in a font that every PDF reader has */
function pdfOf(lines: string[]) {
  // The font's encoding, UniGB-UCS2-H, expects two bytes per character, hence four hex digits
  // padded with zeros: 'A' becomes 0041.
  const hex = (text: string) =>
    [...text].map((one) => one.charCodeAt(0).toString(16).padStart(4, '0')).join('')
  // The ' operator moves down by the leading of 36 before it shows its text, so from a start of
  // 790 the lines sit at 754, 718 and 682.
  const text = `BT /F 18 Tf 36 TL 60 790 Td ${lines.map((line) => `<${hex(line)}> '`).join(' ')} ET`
  // The position in this array is the object's number less one, and references such as "4 0 R"
  // rely on it. Reordering or inserting an object means renumbering them. The content is plain
  // ASCII thanks to the hex text, so text.length is also the byte length that the stream must
  // state.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[6 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/W[1 95 500]/FontDescriptor 7 0 R' +
      '/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[0 -200 1000 900]/ItalicAngle 0' +
      '/Ascent 880/Descent -120/CapHeight 880/StemV 93>>',
  ]
  let [file, table] = ['%PDF-1.4\n', '0000000000 65535 f \n']
  objects.forEach((object, index) => {
    // The offset has to be noted before the object is appended. The first is 9, the length of the
    // header line. An entry must be exactly 20 bytes, which is why a space stands before the line
    // break.
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
  })
  const size = objects.length + 1
  // The size counts the seven objects and the free entry 0, so 8. At this point file ends just
  // before "xref", which makes its length the offset that startxref needs.
  return `${file}xref\n0 ${size}\n${table}trailer\n<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`
}
