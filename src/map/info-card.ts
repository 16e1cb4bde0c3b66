import type { Info } from './types'
import './info-card.css'

/** The inside of the information window: texts, a button if there is something to do, and one that closes it. */
export function infoCard({ title, lines, action, corner, onClose }: Info, close: () => void): HTMLElement {
  const element = (tag: string, className: string, text = '') =>
    Object.assign(document.createElement(tag), { className, textContent: text })

  const card = element('section', `map-info map-info--${corner}`)
  const closeButton = element('button', 'map-info__close', '×')
  closeButton.setAttribute('aria-label', '关闭')
  closeButton.onclick = () => {
    close()
    onClose?.()
  }
  card.append(closeButton)
  if (title) card.append(element('h3', 'map-info__title', title))
  card.append(...lines.map((line) => element('p', 'map-info__line', line)))
  if (action) {
    const button = element('button', 'map-info__action', action.text)
    button.onclick = action.run
    card.append(button)
  }
  return card
}
