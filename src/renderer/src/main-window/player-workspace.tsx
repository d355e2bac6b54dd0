import { useMemo, useState } from 'react';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { followHistoryKeys } from './history-keys';
import { RendererErrorBoundary } from './renderer-error-boundary';
import { Workspace } from './workspace';
import { createWorkspaceRouter, recordVisits } from './workspace-router';
import { type WorkspaceSession, WorkspaceSessionContext } from './workspace-view';

type PlayerWorkspaceProps = Omit<WorkspaceSession, 'router'>;

/** The signed-in user's workspace; where it stands and what it remembers go with it. */
export function PlayerWorkspace({ auth, version, onSignedOut }: PlayerWorkspaceProps) {
  const [router] = useState(createWorkspaceRouter);
  useMountEffect(() => followHistoryKeys(router));
  useMountEffect(() => recordVisits(router));
  const session = useMemo(
    () => ({ auth, version, onSignedOut, router }),
    [auth, version, onSignedOut, router],
  );
  return (
    <WorkspaceSessionContext value={session}>
      <RendererErrorBoundary>
        <Workspace />
      </RendererErrorBoundary>
    </WorkspaceSessionContext>
  );
}
