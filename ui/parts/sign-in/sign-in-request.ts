import { createContext, useContext } from 'react'
import { type ObservableValue, observable } from '#core/base/observable-value.ts'

/** True while a rider on the device account asked for the sign-in screen, which then stands in the page's place. */
export const SignInRequestContext = createContext<ObservableValue<boolean>>(observable(false))

export function useSignInRequest(): ObservableValue<boolean> {
  return useContext(SignInRequestContext)
}
