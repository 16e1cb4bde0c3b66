import type { Services } from './app'
import { fieldsOf } from './world'

/** The business dictionary: the names behind a parent code, in the order in which they are offered. */
export const dictionary: Record<string, string[]> = {
  /** Grades of power protection */
  821: ['特级', '一级', '二级', '三级'],
}

/** The name that an entry's `typeValue` stands for */
export const entryName = (parentCode: string, typeValue = '') =>
  dictionary[parentCode]?.[Number(typeValue) - 1] ?? ''

export function dictionaries(services: Services) {
  services.on(['GET', 'POST'], '/kavoSystem/sys/dict/getBusinessDictList', async (c) => {
    const { parentCode = '' } = await fieldsOf(c)
    return c.json(
      (dictionary[parentCode] ?? []).map((name, index) => ({
        name,
        displayValue: name,
        typeValue: String(index + 1),
        code: `${parentCode}${index + 1}`,
        orderField: index + 1,
      })),
    )
  })
}
