/**
 * A record whose actions depend on the user's role: the role is asked first, so that nothing is offered or refused by
 * mistake. `failed` until `load` has brought both; a service that knows no such record leaves it empty.
 */
import { ref, shallowRef } from 'vue'
import { toast } from './feedback'
import type { Answer } from './http'
import { getUserInfo, type UserRoleInfo } from './roles'

export function useGatedRecord<T extends object>(read: () => Promise<Answer<T> | null>) {
  const user = shallowRef<UserRoleInfo>()
  const record = shallowRef<Partial<T>>()
  const failed = ref(false)

  async function load() {
    failed.value = false
    try {
      user.value = await getUserInfo()
      const answer = await read()
      if (!answer?.data) toast(answer?.msg)
      record.value = answer?.data ?? {}
    } catch {
      failed.value = true
      toast.fail('网络请求失败!!!')
    }
  }
  void load()

  return { user, record, failed, load }
}
