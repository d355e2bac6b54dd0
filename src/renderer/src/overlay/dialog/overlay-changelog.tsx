import { useQuery } from '@tanstack/react-query';
import { VantorChangelog } from '../../account/changelog';
import { useAppUpdateState } from './update-notice';

export function OverlayChangelog({ inCombat = false }: { inCombat?: boolean }) {
  const { data: version = null } = useQuery({
    queryKey: ['app', 'version'],
    queryFn: () => window.bvOverlay.getVersion(),
    staleTime: 'static',
    gcTime: Number.POSITIVE_INFINITY,
    networkMode: 'always',
  });
  return (
    <VantorChangelog installedVersion={version} update={useAppUpdateState()} inCombat={inCombat} />
  );
}
