import { Component, type ComponentType, type ReactNode } from 'react';
import { debugLog } from '@/base';

/** Stands in for a page whose code is on its way; with `retry`, for one that couldn't be loaded or has crashed. */
export type PageFallback = ComponentType<{ retry?: () => void }>;

interface CrashGuardProps {
  /** What isn't a page has no room for an explanation and closes instead. */
  close?: () => void;
  fallback: PageFallback;
  children: ReactNode;
}

/** One page that crashes must not take the others with it. */
export class CrashGuard extends Component<CrashGuardProps, { hasCrashed: boolean }> {
  override state = { hasCrashed: false };

  static getDerivedStateFromError() {
    return { hasCrashed: true };
  }

  override componentDidCatch(error: unknown) {
    debugLog('[nav]', 'a page crashed', error);
    this.props.close?.();
  }

  override render() {
    const { close, fallback: Fallback, children } = this.props;
    if (!this.state.hasCrashed) return children;
    return close ? null : <Fallback retry={() => this.setState({ hasCrashed: false })} />;
  }
}
