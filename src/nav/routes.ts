/**
 * Every page that can be opened by name: its parameters and what it gives back when it closes. Rooms open each
 * other's pages through this table only; `app` says which component stands behind a name.
 */
export interface Routes {
  home: { params: undefined; result: undefined };
}

export type RouteName = keyof Routes;
export type ParamsOf<Name extends RouteName> = Routes[Name]['params'];
export type ResultOf<Name extends RouteName> = Routes[Name]['result'];
