/**
 * Makes the recording that the stand-in's video cameras show: eight seconds in which the view sweeps over a tower and
 * back, so that its end meets its beginning. Only this script needs ffmpeg: `npx tsx scripts/camera-recording.ts`.
 */
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { landscape } from '../sandbox/areas/common/pictures'

const sweep = "loop=80:1,setpts=N/10/TB,scale=800:600,crop=640:360:'80-80*cos(2*PI*n/80)':130,format=yuv420p"
const encoding = '-r 10 -frames:v 80 -c:v libx264 -profile:v baseline -g 20 -crf 32'
const still = join(tmpdir(), 'camera-recording.svg')
writeFileSync(still, landscape('video'))
const flv = execFileSync('ffmpeg', ['-i', still, ...`-v error -vf ${sweep} ${encoding} -f flv -`.split(' ')])

writeFileSync(
  'sandbox/areas/channels/recording.ts',
  `/** H.264 in FLV, ten frames a second, as Base64. Written by scripts/camera-recording.ts. */\nexport default '${flv.toString('base64')}'\n`,
)
