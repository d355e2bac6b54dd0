import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { OverlayBridge } from '@/bridge/api';
import { backendClient } from '@/renderer/src/backend/page-clients';
import { TooltipProvider } from '@/renderer/src/ui/flat/tooltip';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';

const VIEWPORT = { x: 0, y: 0, width: 1920, height: 1080 };

/** The overlay's bridge for pages outside of the tests: whatever isn't given answers nothing. */
export function playOverlayBridge(first: MeterStatus, answers: Partial<OverlayBridge> = {}) {
  const listeners = new Set<(status: MeterStatus) => void>();
  let latest = first;
  const known: Record<string, unknown> = {
    platform: 'win32',
    compositorPlacement: null,
    getStatus: async () => ({
      visible: true,
      runningGameId: 'aion2',
      settings: DEFAULT_OVERLAY_SETTINGS,
    }),
    getViewport: async () => VIEWPORT,
    getAion2Meter: async () => latest,
    onAion2Meter(listener: (status: MeterStatus) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    ...answers,
  };
  const nothing = (name: string) => (name.startsWith('on') ? () => () => {} : async () => null);
  window.bvOverlay = new Proxy(known, {
    get: (members, name: string) => (name in members ? members[name] : nothing(name)),
  }) as unknown as OverlayBridge;
  return {
    push(status: MeterStatus) {
      latest = status;
      for (const listener of listeners) listener(status);
    },
  };
}

/** What the windows of the overlay have around them, but a backend that answers. */
export function OverlayAround({ children }: { children: ReactNode }) {
  backendClient.query = () => new Promise(() => {});
  return (
    <QueryClientProvider client={new QueryClient()}>
      <TooltipProvider>{children}</TooltipProvider>
    </QueryClientProvider>
  );
}
