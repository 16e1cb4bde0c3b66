/** The parts of Vant that `feedback.ts` loads lazily. */
import 'vant/es/dialog/style'
import 'vant/es/toast/style'

export { closeDialog, showDialog, showToast } from 'vant'
