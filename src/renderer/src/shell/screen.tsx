import { TriangleAlert } from 'lucide-react';
import { type ComponentType, createElement, lazy } from 'react';
import type { PlayerDashboard } from '../hooks/use-player-dashboard';
import { Notice } from '../ui/notice';
import { SectionSkeleton, TilesSkeleton } from '../ui/skeleton';
import { useWorkspace, type WorkspaceView } from './workspace-view';

type Load<Props> = () => Promise<ComponentType<Props>>;

/** Whatever takes no properties needs no function that makes them. */
type Properties<Props> = object extends Props
  ? [properties?: (workspace: WorkspaceView) => Props]
  : [properties: (workspace: WorkspaceView) => Props];

function loadedWhenShown<Props>(load: Load<Props>) {
  return lazy(async () => ({ default: (await load()) as ComponentType<object> }));
}

/** A screen that is loaded when it is first shown, with what it takes from the workspace. */
export function screen<Props extends object>(
  load: Load<Props>,
  ...[properties]: Properties<NoInfer<Props>>
): ComponentType {
  const Loaded = loadedWhenShown(load);
  return function WorkspaceScreen() {
    const workspace = useWorkspace();
    return createElement(Loaded, properties?.(workspace));
  };
}

/** The same for a screen that has nothing to show without the character's dashboard. */
export function dashboardScreen<Props extends object>(
  load: Load<Props>,
  properties: (workspace: WorkspaceView, dashboard: PlayerDashboard) => NoInfer<Props>,
): ComponentType {
  const Loaded = loadedWhenShown(load);
  return function DashboardScreen() {
    const workspace = useWorkspace();
    const { dashboard } = workspace.player;
    if (!dashboard) return <DashboardPlaceholder />;
    return createElement(Loaded, properties(workspace, dashboard));
  };
}

function DashboardPlaceholder() {
  const { loading, error } = useWorkspace().player;
  if (loading) {
    return (
      <div role="status" aria-label="Loading your dashboard" className="flex flex-col gap-6">
        <SectionSkeleton rows={2} />
        <SectionSkeleton rows={3} />
        <TilesSkeleton tiles={3} />
      </div>
    );
  }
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
