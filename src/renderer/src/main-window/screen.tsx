import { TriangleAlert } from 'lucide-react';
import { type ComponentType, createElement, type ReactNode } from 'react';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { SectionSkeleton, TilesSkeleton } from '../ui/flat/skeleton';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { loadedWhenShown } from '../ui/loaded-when-shown';
import { Notice } from '../ui/notice';
import type { WorkspaceView } from './workspace-view';

/** Draws a screen for the workspace as it is now. */
export type Screen = (workspace: WorkspaceView) => ReactNode;

type Load<Props> = () => Promise<ComponentType<Props>>;

/** Whatever takes no properties needs no function that makes them. */
type Properties<Props> = object extends Props
  ? [properties?: (workspace: WorkspaceView) => Props]
  : [properties: (workspace: WorkspaceView) => Props];

/** A screen that is loaded when it is first shown, with what it takes from the workspace. */
export function screen<Props extends object>(
  load: Load<Props>,
  ...[properties]: Properties<NoInfer<Props>>
): Screen {
  const Loaded = loadedWhenShown(load as Load<object>);
  return (workspace) => createElement(Loaded, properties?.(workspace));
}

/** The same for a screen that has nothing to show without the character's dashboard. */
export function dashboardScreen<Props extends object>(
  load: Load<Props>,
  properties: (workspace: WorkspaceView, dashboard: PlayerDashboard) => NoInfer<Props>,
): Screen {
  const Loaded = loadedWhenShown(load);
  return (workspace) => {
    const { dashboard, loading, error } = workspace.player;
    if (dashboard) return createElement(Loaded, properties(workspace, dashboard));
    return loading ? <DashboardSkeleton load={load} /> : <DashboardUnavailable error={error} />;
  };
}

function DashboardSkeleton({ load }: { load: () => Promise<unknown> }) {
  // The screen is on its way with its data; if it fails, it does so again when it is shown.
  useMountEffect(() => void load().catch(() => {}));
  return (
    <div role="status" aria-label="Loading your dashboard" className="flex flex-col gap-6">
      <SectionSkeleton rows={2} />
      <SectionSkeleton rows={3} />
      <TilesSkeleton tiles={3} />
    </div>
  );
}

function DashboardUnavailable({ error }: { error: string | null }) {
  return (
    <Notice
      tone="warning"
      icon={<TriangleAlert className="size-5" />}
      title="Dashboard unavailable"
    >
      {error ?? 'Try again in a moment.'}
    </Notice>
  );
}
