import { type AnimationEvent, memo, useRef } from 'react';
import { isFreeEscape } from '../../hud/free-escape';
import {
  finishPanelClose,
  finishPanelOpen,
  type PanelPhase,
  useGameFeatures,
} from '../../hud/overlay-state';
import { TimersScreen } from '../../timers/timers-screen';
import { cn } from '../../ui/cn';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { ConnectedScreens } from '../panel/connected-screens';
import { DetailHeader } from '../panel/detail-header';
import {
  FIRST_TAB,
  openDetail,
  stepBack,
  type TimerCategory,
  usePanelScreen,
} from '../panel/panel-screens';
import { PanelTabs } from '../panel/panel-tabs';

const DIALOG = 'dialog, [role="dialog"], [role="alertdialog"]';

interface ExpandedSectionProps {
  phase: PanelPhase;
  /** Null while the backend has not accepted this page yet. */
  connectedUserId: string | null;
  runningGame: string | null;
  /** The player wants to see parties over the game. */
  partyOnScreen: boolean;
}

/** The panel that unfolds below the toolbar, and has nothing to do with a meter docked there. */
export const ExpandedSection = memo(function ExpandedSection({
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
  useMountEffect(() => {
    section.current?.focus({ preventScroll: true });

    function onKeyDown(event: KeyboardEvent) {
      if (!isFreeEscape(event)) return;
      const target = event.target as Element;
      // A screen that goes takes the focus with it.
      const here = target === document.body || section.current?.contains(target);
      if (!here || target.closest(DIALOG)) return;
      event.preventDefault();
      stepBack();
    }
    // Popups hear of the key at the document, and come first.
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  });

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
        'flex min-h-0 flex-col outline-none',
        phase === 'closing' ? 'animate-panel-out' : 'animate-panel-in',
        (detail || tab !== 'tools') && 'h-120',
      )}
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
        <ConnectedScreens
          key={connectedUserId}
          tab={tab}
          detail={detail}
          runningGame={runningGame}
          partyOnScreen={partyOnScreen}
        />
      )}
    </section>
  );
});
