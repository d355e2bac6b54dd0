import { QueryClient } from '@tanstack/react-query';
import { ConvexReactClient } from 'convex/react';
import { pageSettings } from '@/shared/page-settings';

export const queryClient = new QueryClient();

export const backendClient = new ConvexReactClient(pageSettings().backendUrl, {
  // Leaving the window asks no question: nothing here is lost with it.
  unsavedChangesWarning: false,
});
