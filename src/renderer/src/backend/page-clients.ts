import { QueryClient } from '@tanstack/react-query';
import { ConvexReactClient } from 'convex/react';
import { pageSettings } from '@/shared/page-settings';
import { promptSocket, promptWrites } from './prompt-writes';

export const queryClient = new QueryClient({
  defaultOptions: {
    // Neither the main process nor the backend's client needs the browser's opinion on the network.
    queries: { networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
});

export const backendClient = promptWrites(
  new ConvexReactClient(pageSettings().backendUrl, {
    // Leaving the window asks no question: nothing here is lost with it.
    unsavedChangesWarning: false,
    webSocketConstructor: promptSocket(globalThis.WebSocket),
  }),
);
