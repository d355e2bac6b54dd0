import { QueryClientProvider } from '@tanstack/react-query';
import { ConvexProvider } from 'convex/react';
import { createRoot } from 'react-dom/client';
import { App } from './app';
import { keepToOwnFolder } from './own-folder';
import { backendClient, queryClient } from './page-clients';
import { RendererErrorBoundary } from './renderer-error-boundary';
import { guardDoubleClicks } from './ui/double-clicks';
import { keepFocus } from './ui/keep-focus';
import { TooltipProvider } from './ui/tooltip';

keepToOwnFolder();

function reportShown() {
  window.bvVantor.reportPageShown(document.visibilityState === 'visible');
}

reportShown();
document.addEventListener('visibilitychange', reportShown);
keepFocus();
guardDoubleClicks();

createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    <ConvexProvider client={backendClient}>
      <RendererErrorBoundary>
        <TooltipProvider>
          <App />
        </TooltipProvider>
      </RendererErrorBoundary>
    </ConvexProvider>
  </QueryClientProvider>,
);
