import { Component, type ErrorInfo, type ReactNode } from 'react';

export const RECOVER_MS = 10_000;

/** A page that can't draw shows nothing, gives the mouse back to the game, and starts again. */
export class OverlayErrorBoundary extends Component<{ children: ReactNode }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    console.error('[overlay] Unhandled UI error', error, componentStack);
    window.bvOverlay.setPanelOpen(false);
    window.bvOverlay.capturePointer(false);
    setTimeout(() => location.reload(), RECOVER_MS);
  }

  override render() {
    return this.state.failed ? null : this.props.children;
  }
}
