import { Check, X } from 'lucide-react';
import { type FocusEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import { OVERLAY_PANEL_SURFACE } from '@/shared/overlay/overlay-theme';
import { currentFollowedCharacterId } from '../../hud/overlay-state';
import { alertCategoryIcon } from '../../notifications/alert-category-icon';
import { alertDestination, alertOpensInApp } from '../../notifications/system-alerts';
import { cn } from '../../ui/cn';
import { TONE_DOT_CLASS, TONE_ICON_CLASS } from '../../ui/status-badge';
import { AutoDismiss } from './alert-auto-dismiss';
import { dismiss, markAlertRead, raisedByOverlay } from './alert-feed';

/** How long a card stays that only tells something, in milliseconds. */
export const INFO_MS = 8000;
/** One that the player can answer. */
export const ACTIONABLE_MS = 20_000;
/** One that was answered. */
export const DONE_MS = 2200;

/** What has become of something that the player decided on a card. */
export interface AlertOutcome {
  /** In words, once it is done. */
  done: string | null;
  busy?: boolean;
  /** Stays to be read while the player tries again. */
  failure?: string | null;
}

/** For a card that the player can act on. What is done on it has been read, too. */
export function useAlertOutcome(alert: OverlayAlert) {
  const [done, setDone] = useState<string | null>(null);
  function finish(words: string) {
    setDone(words);
    markAlertRead(alert);
  }
  return { done, finish };
}

interface AlertCardFrameProps extends Partial<AlertOutcome> {
  alert: OverlayAlert;
  /** The player may want to answer, which takes time. */
  actionable: boolean;
  /** Takes the place of the category's icon. */
  picture?: string;
  /** The controls. */
  children?: ReactNode;
}

/** A card over the game. It goes by itself, but not while the player is at it. */
export function AlertCardFrame({
  alert,
  actionable,
  picture,
  done = null,
  busy = false,
  failure = null,
  children,
}: AlertCardFrameProps) {
  const { id, title } = alert;
  const card = useRef<HTMLElement>(null);
  const [attended, setAttended] = useState(false);
  const lifetime = actionable ? ACTIONABLE_MS : INFO_MS;

  useLayoutEffect(() => {
    // The pressed button is gone, and no event tells that the focus went with it.
    if (done !== null && !card.current?.matches(':hover, :focus-within')) setAttended(false);
  }, [done]);

  function close() {
    markAlertRead(alert);
    dismiss(id);
  }

  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    if (!currentTarget.contains(relatedTarget)) setAttended(false);
  }

  const { Icon, tone } = alertCategoryIcon(alert);
  const ownAlert = raisedByOverlay(alert);
  return (
    <article
      ref={card}
      aria-label={title}
      data-hud-surface=""
      data-overlay-hit=""
      className="group/card relative flex w-75 max-w-full gap-2.5 overflow-hidden rounded-lg border border-white/10 py-2 pr-2 pl-3 text-foreground shadow-[0_1px_4px_rgb(0_0_0/0.5)]"
      style={{ background: OVERLAY_PANEL_SURFACE }}
      onPointerEnter={() => setAttended(true)}
      onPointerLeave={() => setAttended(false)}
      onFocus={() => setAttended(true)}
      onBlur={onBlur}
    >
      <AutoDismiss
        ms={done === null ? lifetime : DONE_MS}
        paused={attended || busy}
        onExpire={() => dismiss(id)}
      />
      <span aria-hidden className={cn('absolute inset-y-0 left-0 w-0.75', TONE_DOT_CLASS[tone])} />
      {picture ? (
        // As wide as an icon, so that the texts of all cards begin at one edge.
        <img src={picture} alt="" className="-mx-1 size-6 shrink-0" />
      ) : (
        <Icon aria-hidden className={cn('mt-px size-4 shrink-0', TONE_ICON_CLASS[tone])} />
      )}
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <div className="flex items-start gap-1">
          <AlertText alert={alert} whole={ownAlert} />
          <button
            type="button"
            aria-label={`Dismiss ${title}`}
            className={cn(
              'grid size-5 shrink-0 place-items-center rounded-sm text-muted transition-opacity hover:text-foreground',
              !ownAlert && 'opacity-0 focus-visible:opacity-100 group-hover/card:opacity-100',
            )}
            onClick={close}
          >
            <X aria-hidden className="size-3.5" />
          </button>
        </div>
        {done === null ? (
          <div className="flex flex-wrap items-center gap-1.5 empty:hidden">{children}</div>
        ) : (
          <p
            role="status"
            className="flex items-center gap-1.5 font-medium text-success-text text-xs"
          >
            <Check aria-hidden className="size-3.5 shrink-0" />
            {done}
          </p>
        )}
        {done === null && failure && (
          <p role="alert" className="text-[11px] text-destructive leading-3.5">
            {failure}
          </p>
        )}
      </div>
    </article>
  );
}

/** Of a notification, one line of each shows until the player is at the card. */
const FOLDED =
  'h-8.5 overflow-hidden [interpolate-size:allow-keywords] transition-[height] delay-120 duration-220 group-focus-within/card:h-auto group-hover/card:h-auto';
const FOLDED_LINE =
  'truncate wrap-break-word group-focus-within/card:whitespace-normal group-hover/card:whitespace-normal';

function AlertText({ alert, whole }: { alert: OverlayAlert; whole: boolean }) {
  const { title, body, context } = alert;
  const line = whole ? 'wrap-break-word' : FOLDED_LINE;
  const text = (
    <>
      <span className={cn('block font-medium text-[13px] leading-4.5', line)}>{title}</span>
      <span className={cn('block text-muted text-xs leading-4', line)}>{body}</span>
      {context && (
        <span className="block truncate text-[11px] text-faint leading-4">{context}</span>
      )}
    </>
  );
  const block = cn('min-w-0 flex-1 text-left', !whole && FOLDED);
  if (!alertOpensInApp(alert)) return <div className={block}>{text}</div>;

  function open() {
    markAlertRead(alert);
    window.bvOverlay.openInApp(alertDestination(alert, currentFollowedCharacterId()));
    dismiss(alert.id);
  }
  return (
    <button
      type="button"
      className={cn(block, 'flex flex-col *:max-w-full *:shrink-0')}
      onClick={open}
    >
      {text}
    </button>
  );
}
