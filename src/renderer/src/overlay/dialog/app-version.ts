import { useQuery } from '@tanstack/react-query';
import type { OverlayBridge } from '@/bridge/api';
import { ONCE } from '../../backend/device-queries';

/** The app's version in an overlay window; undefined until known. */
export function useAppVersion(bridge: Pick<OverlayBridge, 'getVersion'> = window.bvOverlay) {
  const { data } = useQuery({
    ...ONCE,
    queryKey: ['app', 'version'],
    queryFn: () => bridge.getVersion(),
  });
  return data;
}
