import type { ReactNode } from 'react'
import type { Once } from '../parts/way/navigation.ts'
import type { Route, RouteOf, ScreenName } from '../parts/way/routes.ts'

/** What a screen is drawn with. */
interface Place<Name extends ScreenName = ScreenName> {
  /** As it was when the visit began. */
  readonly route: RouteOf<Name>
  readonly once?: Once | undefined
}

export interface BuiltScreen {
  readonly name: ScreenName
  draw(place: Place): ReactNode
}

/** One line of the table of screens: what is drawn at the places of that name. */
export function screen<Name extends ScreenName>(
  name: Name,
  draw: (place: Place<Name>) => ReactNode,
): BuiltScreen {
  return {
    name,
    draw: (place) => (isAt(place.route, name) ? draw({ ...place, route: place.route }) : null),
  }
}

function isAt<Name extends ScreenName>(route: Route, name: Name): route is RouteOf<Name> {
  return route.screen === name
}
