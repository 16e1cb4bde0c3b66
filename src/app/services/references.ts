/**
 * Decodes HTML character references. The patrol services store texts as a web form sent them, with "&plusmn;" for "±".
 * Markup in a text has no effect.
 */

const characterOf = (reference: string) =>
  new DOMParser().parseFromString(`<p>${reference}`, 'text/html').body.textContent ?? reference

/** Returns the text with characters in place of its references. */
export const decoded = (text: unknown) => String(text ?? '').replace(/&#?\w+;/g, characterOf)
