import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '../ui/flat/button';

/** The page's last resort; only a reload leads out of it. */
export class RendererErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[renderer] Unhandled UI error', error, componentStack);
  }

  override render() {
    return this.state.failed ? <RendererFailure /> : this.props.children;
  }
}

export function RendererFailure() {
  return (
    <div className="app-drag grid min-h-screen place-items-center p-6">
      <div role="alert" className="bv-card app-no-drag w-full max-w-sm rounded-2xl p-6">
        <h1 className="font-semibold text-base">Something went wrong</h1>
        <p className="mt-1 text-pretty text-muted">
          Reload the window to continue. If it keeps happening, restart Brevane.
        </p>
        <Button variant="primary" className="mt-5" onClick={() => location.reload()}>
          Reload
        </Button>
      </div>
    </div>
  );
}
