/** The deployment's own data, delivered with the application: `public/static/js/`. */
import { plain, Refusal } from './http'

export async function shippedFile<T extends object>(name: string) {
  const content = await plain.get<T | string | null>(`./static/js/${name}`)
  if (!content || typeof content !== 'object') throw new Refusal()
  return content
}
