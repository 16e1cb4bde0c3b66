/** "当前版本": checks for a newer version, then downloads and opens its installer. */
import { reactive } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { confirm, toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { store } from '@/app/services/local-storage'
import { shell, withTimeout } from '@/shell'
import { newestVersion, type VersionRow } from './api'

/** `stillShown` returns whether the user is still on the panel where they started the check. */
export function useUpdate(stillShown: () => boolean) {
  const update = reactive({ checking: false, downloading: false, check })

  async function findNewerVersion() {
    const [installed, newest] = await Promise.all([
      withTimeout(10_000, shell.installedVersion()),
      newestVersion(),
    ])
    store('localVersion', String(installed.code))
    return Number(newest?.version_code) > installed.code ? newest : undefined
  }

  async function check() {
    if (update.checking) return
    update.checking = true
    const version = await findNewerVersion().catch((reason) => {
      if (stillShown()) toast.fail(messageOf(reason))
    })
    update.checking = false
    if (!version || !stillShown()) return
    const message = `检测到服务器有新版本更新\n${version.version_content ?? ''}`
    if (await confirm({ title: '版本更新', message, yes: '更新', no: '暂不' })) await install(version)
  }

  async function install({ app_name, version_name }: VersionRow) {
    // The name comes from outside, and must not lead out of the application's folder.
    const name = `${app_name}${version_name}.apk`.replace(/[^\p{L}\p{N} ._()-]/gu, '_')
    update.downloading = true
    try {
      const file = await shell
        .download(`${GLOBAL.VPNUrl}version_url`, name)
        .finally(() => (update.downloading = false))
      await shell.openFile(file, 'application/vnd.android.package-archive')
    } catch {
      toast.fail('更新失败，请重试')
    }
  }

  return update
}
