import { QueryClientProvider } from '@tanstack/react-query';
import { ConvexProvider } from 'convex/react';
import type { ReactNode } from 'react';
import { backendClient, queryClient } from './page-clients';

/** Gives a page its clients, for the components that don't go through the door. */
export function PageProviders({ children }: { children: ReactNode }) {
  return (
    <QueryClientProvider client={queryClient}>
      <ConvexProvider client={backendClient}>{children}</ConvexProvider>
    </QueryClientProvider>
  );
}
