import 'vant/es/dialog/style'
import 'vant/es/toast/style'

export { closeDialog, showDialog, showToast } from 'vant'
