import { TriangleAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '../ui/button';
import { Notice } from '../ui/notice';

/** Keeps a screen that fails while it draws from taking the rest of the workspace with it. */
export class ScreenErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[renderer] Screen failed', error, componentStack);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <div role="alert">
        <Notice
          tone="warning"
          icon={<TriangleAlert className="size-5" />}
          title="This screen couldn't load"
          action={
            <Button variant="primary" size="sm" onClick={() => this.setState({ failed: false })}>
              Try again
            </Button>
          }
        >
          Try again, or open another screen from the menu. If it keeps happening, restart Brevane.
        </Notice>
      </div>
    );
  }
}
