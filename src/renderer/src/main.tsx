import { QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import { queryClient } from './backend/page-clients';
import { App } from './main-window/app';
import { RendererErrorBoundary } from './main-window/renderer-error-boundary';
import { guardDoubleClicks } from './ui/double-clicks';
import { TooltipProvider } from './ui/flat/tooltip';
import { keepFocus } from './ui/keep-focus';
import { keepToOwnFolder } from './ui/own-folder';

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
    <RendererErrorBoundary>
      <TooltipProvider>
        <App />
      </TooltipProvider>
    </RendererErrorBoundary>
  </QueryClientProvider>,
);
