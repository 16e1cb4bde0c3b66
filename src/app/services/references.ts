/**
 * The patrol services keep texts as a web form gave them, with "&plusmn;" for "±". Such character references are shown
 * as their characters, and no markup takes effect.
 */

const characterOf = (reference: string) =>
  new DOMParser().parseFromString(`<p>${reference}`, 'text/html').body.textContent ?? reference

/** Returns the text with characters in place of its references. */
export const decoded = (text: unknown) => String(text ?? '').replace(/&#?\w+;/g, characterOf)
