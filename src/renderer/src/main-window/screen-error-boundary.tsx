import { TriangleAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '../ui/flat/button';
import { Notice } from '../ui/notice';

interface ScreenErrorBoundaryProps {
  children: ReactNode;
  /** Draws the failure's notice elsewhere than in the place of the screen, or not at all. */
  tell?: (notice: ReactNode) => ReactNode;
}

/** Keeps a screen that fails while it draws from taking the rest of the workspace with it. */
export class ScreenErrorBoundary extends Component<ScreenErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[renderer] Screen failed', error, componentStack);
  }

  override render() {
    const { children, tell } = this.props;
    if (!this.state.failed) return children;
    const notice = (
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
    return tell ? tell(notice) : notice;
  }
}
