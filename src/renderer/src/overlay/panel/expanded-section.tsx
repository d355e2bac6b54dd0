import { type AnimationEvent, memo, useRef } from 'react';
import { onFreeEscape } from '../../hud/free-escape';
import {
  finishPanelClose,
  finishPanelOpen,
  type PanelPhase,
  useGameFeatures,
} from '../../hud/overlay-state';
import { TimersScreen } from '../../timers/timers-screen';
import { cn } from '../../ui/cn';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { ConnectedScreens } from './connected-screens';
import { DetailHeader } from './detail-header';
import {
  FIRST_TAB,
  openDetail,
  stepBack,
  type TimerCategory,
  usePanelScreen,
} from './panel-screens';
import { PanelTabs } from './panel-tabs';

const DIALOG = 'dialog, [role="dialog"], [role="alertdialog"]';

interface ExpandedSectionProps {
  phase: PanelPhase;
  /** Null while the backend has not accepted this page yet. */
  connectedUserId: string | null;
  runningGame: string | null;
  /** The player wants to see parties over the game. */
  partyOnScreen: boolean;
}

/** The panel that unfolds below the toolbar. */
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
    return onFreeEscape((event) => {
      if ((event.target as Element).closest(DIALOG)) return;
      event.preventDefault();
      stepBack();
    });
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
          tab={tab}
          detail={detail}
          runningGame={runningGame}
          partyOnScreen={partyOnScreen}
        />
      )}
    </section>
  );
});
