import {
  type CallAnswer,
  type CallArguments,
  type InvokeChannel,
  invokeChannels,
  type PageBridge,
} from '#core/contract/bridge.ts'

export type Call<C extends InvokeChannel> = (...args: CallArguments<C>) => Promise<CallAnswer<C>>

/** The calls of one area of the bridge, each under its own name: `Area<'rides'>` has `get`. */
export type Area<Name extends string> = {
  readonly [C in InvokeChannel as C extends `${Name}:${infer Method}` ? Method : never]: Call<C>
}

export function bridgeArea<Name extends string>(bridge: Pick<PageBridge, 'invoke'>, name: Name): Area<Name> {
  const call =
    <C extends InvokeChannel>(channel: C): Call<C> =>
    (...args) =>
      bridge.invoke(channel, ...args)
  const prefix = `${name}:`
  const channels = invokeChannels.filter((channel) => channel.startsWith(prefix))
  return Object.fromEntries(
    channels.map((channel) => [channel.slice(prefix.length), call(channel)]),
  ) as Area<Name>
}
