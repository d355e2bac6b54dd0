import { QueryClientProvider } from '@tanstack/react-query';
import { ConvexProvider } from 'convex/react';
import type { ReactNode } from 'react';
import { backendClient, queryClient } from '../backend/page-clients';

export function OverlayClients({ children }: { children: ReactNode }) {
  return (
    <QueryClientProvider client={queryClient}>
      <ConvexProvider client={backendClient}>{children}</ConvexProvider>
    </QueryClientProvider>
  );
}
