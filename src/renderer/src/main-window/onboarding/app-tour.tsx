import {
  type KeyboardEvent,
  type RefObject,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { characterGameFeatures } from '@/shared/game-features';
import { type Hotkey, shortcutLabels } from '@/shared/overlay/overlay-hotkey';
import { damageMeterSupported } from '../../aion2/setup/meter-readiness';
import { useOverlayStatus } from '../../player/use-overlay-status';
import { Button } from '../../ui/flat/button';
import { HotkeyKeys } from '../../ui/hotkey-keys';
import { cardPlacement, type Hole, tourLayout } from './tour-layout';
import { type TourStep, tourSteps } from './tour-steps';
import type { TourEnd } from './use-app-tour';

type TourProps = {
  workspace: RefObject<HTMLElement | null>;
  onClose: (end: TourEnd) => void;
};

type VantorTourProps = TourProps & { gameSlug: string | null };

export function VantorTour({ gameSlug, ...tour }: VantorTourProps) {
  const { platform } = window.bvVantor;
  const status = useOverlayStatus();
  const labels = (name: Hotkey) => (status ? shortcutLabels(name, status, platform) : []);
  const steps = tourSteps({
    damageHud: characterGameFeatures(gameSlug).damageMeter && damageMeterSupported(platform),
    panelHotkey: labels('hotkey'),
    meterHotkey: labels('meterHotkey'),
    appHotkey: labels('appHotkey'),
  });
  return <AppTour {...tour} steps={steps} />;
}

/** Walks through the workspace, with a light on one of its parts after the other. */
export function AppTour({ workspace, steps, onClose }: TourProps & { steps: TourStep[] }) {
  const id = useId();
  const card = useRef<HTMLDivElement>(null);
  const [layout, setLayout] = useState(() => tourLayout(workspace.current));
  const [index, setIndex] = useState(0);

  // The card has the keyboard as soon as it can be seen.
  useLayoutEffect(() => {
    const before = document.activeElement;
    card.current?.focus();
    const observer = new ResizeObserver(() => setLayout(tourLayout(workspace.current)));
    if (workspace.current) observer.observe(workspace.current);
    return () => {
      observer.disconnect();
      if (before instanceof HTMLElement && before.isConnected) before.focus();
    };
  }, [workspace]);

  const shown = steps.filter(({ anchor }) => anchor === null || layout.anchors.has(anchor));
  const position = Math.min(index, shown.length - 1);
  const step = shown[position];
  if (!step) return null;

  const last = position === shown.length - 1;
  const hole = step.anchor === null ? null : (layout.anchors.get(step.anchor) ?? null);
  const placement = cardPlacement(hole, layout);

  function next() {
    if (last) onClose('completed');
    else setIndex(position + 1);
  }

  function back() {
    setIndex(Math.max(0, position - 1));
  }

  /** Keeps the focus on the card's buttons. Gives whether it moved. */
  function turnAround(backwards: boolean) {
    const buttons = card.current?.querySelectorAll('button');
    const first = buttons?.[0];
    const final = buttons?.[buttons.length - 1];
    const focused = document.activeElement;
    if (backwards && (focused === first || focused === card.current)) final?.focus();
    else if (!backwards && focused === final) first?.focus();
    else return false;
    return true;
  }

  function handleKey(event: KeyboardEvent) {
    const onButton = event.target instanceof HTMLButtonElement;
    if (event.key === 'Escape') onClose('skipped');
    else if (event.key === 'ArrowRight' || (event.key === 'Enter' && !onButton)) next();
    else if (event.key === 'ArrowLeft') back();
    else if (event.key !== 'Tab' || !turnAround(event.shiftKey)) return;
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it keeps the keyboard inside the card
    <div
      className="app-no-drag absolute inset-0 z-50 overflow-hidden"
      onKeyDown={handleKey}
      onMouseDown={(event) => {
        if (!card.current?.contains(event.target as Node)) event.preventDefault();
      }}
    >
      <Spotlight hole={hole} />
      <div
        ref={card}
        role="dialog"
        aria-modal
        aria-labelledby={`${id}-title`}
        aria-describedby={`${id}-body`}
        tabIndex={-1}
        className="absolute flex flex-col gap-4 overflow-y-auto rounded-2xl border border-input bg-popover p-4 shadow-panel outline-none"
        style={hole ? placement : { ...placement, top: '50%', translate: '0 -50%' }}
      >
        <div aria-live="polite">
          <p className="text-faint text-xs">
            {position + 1} of {shown.length}
          </p>
          <h2 id={`${id}-title`} className="mt-1 text-balance font-semibold text-base">
            {step.title}
          </h2>
          <p id={`${id}-body`} className="mt-1 text-pretty text-muted leading-5">
            {step.body}
          </p>
          {step.hotkeys && step.hotkeys.length > 0 && (
            <ul className="mt-3 flex flex-col gap-2 border-t pt-3 text-xs">
              {step.hotkeys.map(({ label, keys }) => (
                <li key={label} className="flex items-center justify-between gap-3">
                  <span className="text-muted">{label}</span>
                  <HotkeyKeys keys={keys} />
                </li>
              ))}
            </ul>
          )}
        </div>
        <div className="flex items-center gap-2">
          {!last && (
            <Button size="sm" variant="ghost" className="-ml-3" onClick={() => onClose('skipped')}>
              Skip tour
            </Button>
          )}
          <span className="flex-1" />
          {position > 0 && (
            <Button size="sm" onClick={back}>
              Back
            </Button>
          )}
          <Button size="sm" variant="primary" onClick={next}>
            {last ? 'Done' : 'Next'}
          </Button>
        </div>
      </div>
    </div>
  );
}

function Spotlight({ hole }: { hole: Hole | null }) {
  if (!hole) return <div className="absolute inset-0 bg-black/60" />;
  const { radius, ...place } = hole;
  return (
    <div
      className="pointer-events-none absolute shadow-[0_0_0_1px_rgb(255_255_255/0.2),0_0_0_150vmax_rgb(0_0_0/0.6)] transition-all duration-200 ease-out"
      style={{ ...place, borderRadius: radius }}
    />
  );
}
