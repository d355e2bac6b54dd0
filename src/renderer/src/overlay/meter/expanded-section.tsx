import { type AnimationEvent, type KeyboardEvent, lazy, Suspense, useRef } from 'react';
import { useMountEffect } from '../../hooks/use-mount-effect';
import { cn } from '../../ui/cn';
import {
  closePanel,
  finishPanelClose,
  finishPanelOpen,
  type PanelPhase,
  useGameFeatures,
} from '../overlay-state';
import { DetailHeader } from '../panel/detail-header';
import {
  closeDetail,
  FIRST_TAB,
  openDetail,
  type TimerCategory,
  usePanelScreen,
} from '../panel/panel-screens';
import { PanelTabs } from '../panel/panel-tabs';
import { TimersScreen } from '../timers/timers-screen';

/** The toolbar itself needs none of these. */
const ConnectedScreens = lazy(async () => {
  const screens = await import('../panel/connected-screens');
  return { default: screens.ConnectedScreens };
});

interface ExpandedSectionProps {
  phase: PanelPhase;
  /** Null while the backend has not accepted this page yet. */
  connectedUserId: string | null;
  runningGame: string | null;
  /** The player wants to see parties over the game. */
  partyOnScreen: boolean;
}

/** The panel that unfolds below the toolbar. */
export function ExpandedSection({
  phase,
  connectedUserId,
  runningGame,
  partyOnScreen,
}: ExpandedSectionProps) {
  const section = useRef<HTMLElement>(null);
  const screen = usePanelScreen();
  const { allowances } = useGameFeatures();
  const tab = screen.tab === 'today' && !allowances ? FIRST_TAB : screen.tab;
  const { detail } = screen;
  useMountEffect(() => section.current?.focus({ preventScroll: true }));

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    if ((event.target as Element).closest('[role="dialog"], [role="alertdialog"]')) return;
    event.preventDefault();
    event.stopPropagation();
    if (detail) closeDetail();
    else closePanel();
  }
  function onAnimationEnd({ target, currentTarget }: AnimationEvent) {
    if (target !== currentTarget) return;
    if (phase === 'closing') finishPanelClose();
    else finishPanelOpen();
  }

  return (
    <section
      ref={section}
      aria-label="Brevane panel"
      tabIndex={-1}
      data-no-drag=""
      data-overlay-dense=""
      data-dense-type=""
      className={cn(
        'flex flex-col outline-none',
        phase === 'closing' ? 'animate-panel-out' : 'animate-panel-in',
        (detail || tab !== 'tools') && 'h-120',
      )}
      onKeyDown={onKeyDown}
      onAnimationEnd={onAnimationEnd}
    >
      <PanelTabs tab={tab} runningGame={runningGame} connected={connectedUserId !== null} />
      {detail?.kind === 'timers' ? (
        <>
          <DetailHeader title="Timers" />
          <TimersScreen
            category={detail.category}
            signedIn={connectedUserId !== null}
            onCategory={(category) =>
              openDetail({ kind: 'timers', category: category as TimerCategory })
            }
          />
        </>
      ) : connectedUserId === null ? (
        <p role="status" className="p-3 text-muted text-xs">
          Connecting to Brevane…
        </p>
      ) : (
        <Suspense>
          <ConnectedScreens
            key={connectedUserId}
            tab={tab}
            detail={detail}
            runningGame={runningGame}
            partyOnScreen={partyOnScreen}
          />
        </Suspense>
      )}
    </section>
  );
}
