/*
 * Holds the listed text tokens of the theme to a contrast of at least 4.5 to 1, computed from the
 * colours that the browser resolves.
 */
import { expect, test } from 'vitest'
import './theme.css'

/** Red, green and blue of a token, from 0 to 1 */
function colourOf(token: string) {
  const hex = getComputedStyle(document.documentElement).getPropertyValue(`--${token}`).trim()
  // Needs the form `#rrggbb`: a short one such as `#abc` yields NaN, which fails the comparison
  // below.
  return [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16) / 255)
}

function luminance(colour: number[]) {
  const [red, green, blue] = colour.map((part) =>
    part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4,
  )
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

test('every colour of text can be read on a card, on the ground and as a tag on either', () => {
  const tag = document.body.appendChild(Object.assign(document.createElement('span'), { className: 'tag' }))
  const tint = Number(getComputedStyle(tag, '::before').opacity)
  tag.remove()

  const texts = [
    'text',
    'text-2',
    'text-3',
    'accent',
    'well',
    'serious',
    'critical',
    'gone',
    'teal',
    'violet',
  ]
  const tooPale = texts.filter((token) => {
    const text = colourOf(token)
    const plain = ['card', 'ground'].map(colourOf)
    // At a tint of 0.1, a part of 1 under a text's 0 becomes 0.9.
    const tinted = plain.map((ground) => ground.map((part, at) => part + (text[at] - part) * tint))
    // The surface is the numerator, so a text lighter than what it stands on fails too.
    return ![...plain, ...tinted, colourOf('accent-soft')].every(
      (ground) => (luminance(ground) + 0.05) / (luminance(text) + 0.05) >= 4.5,
    )
  })
  expect(tooPale).toEqual([])
})
