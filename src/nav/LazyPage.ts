import type { ComponentType, ReactNode } from 'react';
import type { ParamsOf, RouteName } from './routes';

/** The parameters of a route are the props of its component. */
type PropsOf<Params> = [Params] extends [undefined]
  ? object
  : undefined extends Params
    ? Partial<NonNullable<Params>>
    : Params;

type View<Props> = (props: Props) => ReactNode;
export type PageModule<Props> = View<Props> | { default: View<Props> };

export type PageLoaders = {
  [Name in RouteName]: () => Promise<PageModule<PropsOf<ParamsOf<Name>>>>;
};

/** A page whose code is fetched when it is first wanted. */
export class LazyPage {
  component: ComponentType<object> | null = null;
  private loading: Promise<void> | null = null;

  constructor(private readonly fetchPage: () => Promise<PageModule<never>>) {}

  /** A failure isn't remembered: the next call tries again. */
  load(): Promise<void> {
    this.loading ??= this.fetchPage().then(
      (page) => {
        this.component = ('default' in page ? page.default : page) as ComponentType<object>;
      },
      (error) => {
        this.loading = null;
        throw error;
      },
    );
    return this.loading;
  }
}
