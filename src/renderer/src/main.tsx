import { createRoot } from 'react-dom/client';
import { PageProviders } from './backend/page-providers';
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
  <PageProviders>
    <RendererErrorBoundary>
      <TooltipProvider>
        <App />
      </TooltipProvider>
    </RendererErrorBoundary>
  </PageProviders>,
);
