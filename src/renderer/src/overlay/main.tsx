import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactElement } from 'react';
import { createRoot } from 'react-dom/client';
import { OVERLAY_WIDGETS, type OverlayWidget } from '@/shared/overlay/overlay';
import { OVERLAY_THEME_CSS } from '@/shared/overlay/overlay-theme';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { retireSolidBackgrounds } from '../hud/retire-solid-backgrounds';
import { followOverlayAppearance } from '../hud/use-overlay-appearance';
import { guardDoubleClicks } from '../ui/double-clicks';
import { TooltipProvider } from '../ui/flat/tooltip';
import { keepFocus } from '../ui/keep-focus';
import { keepToOwnFolder } from '../ui/own-folder';
import { OverlayErrorBoundary } from './overlay-error-boundary';
import { ToolWindow } from './panel/tool-window';
import { StartFailure } from './start-failure';

type WindowName = Exclude<OverlayWidget, 'tools'> | 'stage';

/** What each window of the overlay shows. */
const APPS: Record<WindowName, () => Promise<ReactElement>> = {
  async toolbar() {
    const { ToolbarWidgetApp } = await import('./apps/toolbar-app');
    return <ToolbarWidgetApp />;
  },
  async meter() {
    const { MeterWidgetApp } = await import('./apps/meter-app');
    return <MeterWidgetApp />;
  },
  async hps() {
    const { HealingWindowApp } = await import('./apps/healing-app');
    return <HealingWindowApp />;
  },
  async farming() {
    const { FarmingWidgetApp } = await import('./apps/farming-app');
    return <FarmingWidgetApp />;
  },
  async fights() {
    const { OverlayDialogApp } = await import('./apps/dialog-app');
    return <OverlayDialogApp />;
  },
  async stage() {
    const { StageApp } = await import('./stage-app');
    return <StageApp />;
  },
  buffs: () => timerStack('buffs'),
  debuffs: () => timerStack('debuffs'),
  cooldowns: () => timerStack('cooldowns'),
};

async function timerStack(host: TimerGroup) {
  const { TimerStackApp } = await import('./apps/timer-stack-app');
  return <TimerStackApp host={host} />;
}

keepToOwnFolder();
const theme = document.createElement('style');
theme.textContent = OVERLAY_THEME_CSS;
document.head.append(theme);
retireSolidBackgrounds();
followOverlayAppearance();
keepFocus();
guardDoubleClicks();

const element = document.getElementById('root');
if (!element) throw new Error('Missing overlay root');
const root = createRoot(element);

async function start(name: WindowName) {
  try {
    const [app, { queryClient }] = await Promise.all([
      APPS[name](),
      import('../backend/page-clients'),
    ]);
    root.render(
      <QueryClientProvider client={queryClient}>
        <OverlayErrorBoundary>
          <TooltipProvider>{app}</TooltipProvider>
        </OverlayErrorBoundary>
      </QueryClientProvider>,
    );
  } catch (cause) {
    console.error('[overlay] could not start', cause);
    root.render(<StartFailure name={name} />);
  }
}

const name = new URLSearchParams(location.search).get('widget');
const widget = OVERLAY_WIDGETS.find((known) => known === name) ?? 'stage';
if (widget === 'tools') {
  // The tool's page is the web app's own: this window needs no backend.
  root.render(
    <OverlayErrorBoundary>
      <ToolWindow />
    </OverlayErrorBoundary>,
  );
} else {
  void start(widget);
}
