import {
  cloneElement,
  createContext,
  type FocusEvent,
  type PointerEvent,
  type ReactElement,
  type ReactNode,
  use,
  useRef,
  useState,
} from 'react';
import { Tip, Tooltip, TooltipContent } from './flat/tooltip';
import { useMountEffect } from './hooks/use-mount-effect';

const REST_MS = 300;
/** Moving on from one tooltip to the next takes no second rest. */
const WARM_MS = 300;

const InArea = createContext(false);

/**
 * Shows the tips inside of it in one tooltip. A long list has thousands of them, and a tooltip for
 * each would take longer than everything else in it.
 */
export function TipArea({ className, children }: { className?: string; children: ReactNode }) {
  const [shown, setShown] = useState<HTMLElement | null>(null);
  const rested = useRef<HTMLElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const closedAt = useRef(Number.NEGATIVE_INFINITY);
  useMountEffect(() => () => clearTimeout(timer.current));

  function rest(on: HTMLElement | null) {
    if (on === rested.current) return;
    rested.current = on;
    clearTimeout(timer.current);
    if (shown) closedAt.current = performance.now();
    const warm = performance.now() - closedAt.current < WARM_MS;
    setShown(on && warm ? on : null);
    if (on && !warm) timer.current = setTimeout(setShown, REST_MS, on);
  }

  function point({ target, pointerType }: PointerEvent) {
    if (pointerType === 'touch') return;
    rest((target as Element).closest<HTMLElement>('[data-tip]'));
  }

  function focus({ target }: FocusEvent) {
    if (!target.matches('[data-tip]:focus-visible')) return;
    clearTimeout(timer.current);
    rested.current = target as HTMLElement;
    setShown(rested.current);
  }

  /** Pressed or scrolled away: only another tip opens again. */
  function dismiss() {
    clearTimeout(timer.current);
    setShown(null);
  }

  return (
    <div
      className={className}
      onPointerOver={point}
      onPointerLeave={() => rest(null)}
      onPointerDownCapture={dismiss}
      onFocusCapture={focus}
      onBlurCapture={({ target }) => target === shown && rest(null)}
      // The list scrolls to what the keyboard goes to.
      onScrollCapture={() => shown?.matches(':focus-visible') || dismiss()}
    >
      <InArea value={true}>{children}</InArea>
      {shown?.isConnected && (
        <Tooltip open onOpenChange={(open) => open || dismiss()}>
          <TooltipContent anchor={shown} className="whitespace-pre-line">
            {shown.dataset.tip}
          </TooltipContent>
        </Tooltip>
      )}
    </div>
  );
}

/** A tip that the area around it shows; without one, it has a tooltip of its own. */
export function AreaTip({ content, children }: { content?: string; children: ReactElement }) {
  if (!use(InArea)) return <Tip content={content}>{children}</Tip>;
  if (!content) return children;
  return cloneElement(children as ReactElement<object>, {
    ...{ 'data-tip': content, 'aria-description': content },
  });
}
