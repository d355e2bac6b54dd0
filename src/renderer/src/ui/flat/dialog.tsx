import { X } from 'lucide-react';
import { type ReactNode, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { whileMovingFocus } from 'tessel/core/foundation/kernel/modality';
import { pushLayer } from 'tessel/core/foundation/platform/layers';
import { cn } from '../cn';
import { ModalHostContext } from '../raised/popup-host';

const WIDTH = {
  sm: 'w-[min(420px,calc(100vw-32px))]',
  md: 'w-[min(560px,calc(100vw-32px))]',
  lg: 'w-[min(760px,calc(100vw-32px))]',
} as const;

type DialogProps = {
  title: ReactNode;
  hint?: ReactNode;
  size?: keyof typeof WIDTH;
  onClose?: () => void;
  footer?: ReactNode;
  busy?: boolean;
  children?: ReactNode;
};

/** Gives the focus back, which is no reason to show the tooltip of what gets it. */
function close(dialog: HTMLDialogElement | null) {
  whileMovingFocus(() => dialog?.close());
}

/** A modal dialog that is open for as long as it is rendered. */
export function Dialog({
  title,
  hint,
  size = 'md',
  onClose,
  footer,
  busy = false,
  children,
}: DialogProps) {
  const titleId = useId();
  const frame = useRef<HTMLDialogElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const [host, setHost] = useState<HTMLElement | null>(null);

  const pressedOutside = useRef(false);

  function dismiss() {
    if (!busy) close(frame.current);
  }
  const onEscape = useEffectEvent(dismiss);

  useLayoutEffect(() => {
    const dialog = frame.current;
    if (!dialog) return;
    setHost(dialog);
    const leave = pushLayer({
      el: dialog,
      active: () => dialog.open,
      modal: false,
      blocking: true,
      shield: true,
      outsidePress: 'click',
      // What is pressed in the frame lies deeper; the frame itself is hit on its backdrop.
      contains: (node, press) => dialog.contains(node) && !(press && node === dialog),
      onOutsidePress() {
        pressedOutside.current = true;
      },
      onEscape(event) {
        // The browser would close it as well, and lets a page refuse that only once in a row.
        event.preventDefault();
        onEscape();
      },
    });
    dialog.showModal();
    body.current?.focus();
    return () => {
      leave();
      // Only a dialog that is closed, not one that is taken away, gives the focus back.
      close(dialog);
    };
  }, []);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it
    <dialog
      ref={frame}
      aria-labelledby={titleId}
      className={cn(
        'bv-card m-auto max-h-[calc(100vh-48px)] max-w-none flex-col overflow-hidden rounded-2xl p-0 text-foreground shadow-panel backdrop:bg-black/60 open:flex',
        WIDTH[size],
      )}
      onClose={(event) => {
        // The event comes late: its owner may have taken the dialog away by then.
        if (event.target === frame.current) onClose?.();
      }}
      onPointerDown={() => {
        pressedOutside.current = false;
      }}
      onClick={(event) => {
        if (pressedOutside.current && event.target === event.currentTarget) dismiss();
      }}
    >
      <div className="flex shrink-0 items-start gap-3 border-b px-5 py-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold text-sm">
            {title}
          </h2>
          {hint && <p className="text-muted text-xs leading-5">{hint}</p>}
        </div>
        <button
          type="button"
          aria-label="Close"
          disabled={busy}
          className="-my-1 -mr-1.5 grid size-7 shrink-0 place-items-center rounded-md text-faint transition-colors enabled:hover:bg-control-hover enabled:hover:text-foreground disabled:opacity-50"
          onClick={() => close(frame.current)}
        >
          <X aria-hidden className="size-4" />
        </button>
      </div>
      <div
        ref={body}
        data-dialog-body
        tabIndex={-1}
        className="min-h-0 flex-1 overflow-y-auto outline-none"
      >
        <ModalHostContext value={host}>{children}</ModalHostContext>
      </div>
      {footer && (
        <div className="flex shrink-0 items-center gap-3 border-t px-5 py-3">{footer}</div>
      )}
    </dialog>
  );
}
