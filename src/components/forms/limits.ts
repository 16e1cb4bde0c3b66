/**
 * Says that a field holds no more: a browser cuts what goes beyond its `maxlength` without a word, also of what is pasted
 * or typed over a selection. For `beforeinput` and `compositionend`.
 */
import { toast } from '@/app/services/feedback'

function isCut(event: InputEvent | CompositionEvent, text: string) {
  const { value, maxLength, selectionStart, selectionEnd } = event.target as HTMLTextAreaElement
  // What an input method composes is cut only at its end.
  if (event.type === 'compositionend')
    return value.length >= maxLength && !value.slice(0, selectionStart).endsWith(text)
  const kept = value.length - (selectionEnd - selectionStart)
  return !(event as InputEvent).isComposing && kept + text.length > maxLength
}

export function tellLimit(event: InputEvent | CompositionEvent) {
  const { maxLength } = event.target as HTMLTextAreaElement
  if (event.data && maxLength >= 0 && isCut(event, event.data))
    toast(`最多${maxLength}字，超出的部分没有填入`)
}
