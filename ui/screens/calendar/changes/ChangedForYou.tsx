import { useEffect, useRef } from 'react'
import { orLog } from '#core/base/or-log.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { ChangedForYouList, type ChangedForYouListProps } from './ChangedForYouList.tsx'

/** The list of changes, which are new until the rider has left it. */
export function ChangedForYou(props: ChangedForYouListProps) {
  const { bends } = usePlatform()
  const fresh = useRef<readonly string[]>([])
  useEffect(() => {
    const items = props.groups.flatMap((group) => group.items)
    fresh.current = items.filter((item) => item.fresh).map(({ change }) => change.id)
  }, [props.groups])
  useMountEffect(() => () => {
    if (fresh.current.length === 0) return
    void orLog(bends.markSeen(fresh.current), '[bends] could not mark changes as seen')
  })
  return <ChangedForYouList {...props} />
}
