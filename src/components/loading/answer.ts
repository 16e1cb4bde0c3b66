/**
 * Tells what lies within a list or a record that it has been read again: a picture that could not be loaded tries once
 * more.
 */
import { inject, provide, type InjectionKey } from 'vue'

type Answer = () => unknown

const answerKey: InjectionKey<Answer> = Symbol('the answer that is shown')

/** For a component that shows an answer. What `answer` returns changes when it is read again. */
export const showsAnswer = (answer: Answer) => provide(answerKey, answer)

export const useAnswer = () => inject(answerKey, () => undefined, false)
