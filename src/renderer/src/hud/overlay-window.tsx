import { X } from 'lucide-react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type RefCallback,
  useCallback,
} from 'react';
import type { OverlayWidget } from '@/shared/overlay/overlay';
import { unscaledRoom, widgetSurface } from '@/shared/overlay/overlay-appearance';
import { displayOf, viewportDisplays } from '@/shared/overlay/overlay-displays';
import { OVERLAY_PANEL_SURFACE, OVERLAY_SOLID_SURFACE } from '@/shared/overlay/overlay-theme';
import { cn } from '../ui/cn';
import { Tip } from '../ui/flat/tooltip';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { ChromeButton } from './chrome-button';
import { onFreeEscape } from './free-escape';
import { type FlushEdges, flushOutline } from './hud-geometry';
import { movedByKeys } from './hud-placement';
import { useCurrentViewport, useWidgetDisplay } from './overlay-state';
import { useHudPlacement } from './use-hud-placement';
import { useHudResize } from './use-hud-resize';
import { useOverlayScale } from './use-overlay-appearance';
import { HOVER_GROUP, HoverChrome, SHOWN_ON_HOVER } from './widget-options';
import type { PlacementMemory } from './window-placement';

const RESIZE_STEP = 20;

/** The look of a window that is a card like the meter. */
interface WindowCard {
  className?: string;
  shellStyle: (edges: FlushEdges) => CSSProperties;
  /** Is handed the header while that is shown. */
  titleBand?: RefCallback<HTMLElement>;
  /** The header only shows on hover. */
  compact?: boolean;
  /** Follows the hovering of the window, until it is stopped. */
  hoverGroup?: (frame: HTMLElement) => (() => void) | undefined;
  positionLocked?: boolean;
}

interface OverlayWindowProps {
  widget: OverlayWidget;
  /** The window's accessible name. */
  label: string;
  title: ReactNode;
  leading?: ReactNode;
  subtitle?: ReactNode;
  actions?: ReactNode;
  className?: string;
  dialogTab?: string;
  children: ReactNode;
  placementMemory: PlacementMemory;
  onClose: () => void;
  /** The slim frame around a tool. */
  hud?: boolean;
  card?: WindowCard;
}

/** A window over the game that the player can move and size; both are remembered. */
export function OverlayWindow({
  widget,
  label,
  title,
  leading,
  subtitle,
  actions,
  className,
  dialogTab,
  children,
  placementMemory,
  onClose,
  hud = false,
  card,
}: OverlayWindowProps) {
  const scale = useOverlayScale(widgetSurface(widget));
  const viewport = useCurrentViewport();
  const ownDisplay = useWidgetDisplay();
  const size = placementMemory.useSize(ownDisplay, scale);
  const positionLocked = card?.positionLocked ?? false;
  const placement = useHudPlacement({
    widget,
    position: placementMemory.position,
    visible: true,
    defaultPoint: (display, frame) => ({
      x: (display.width - frame.width) / 2,
      y: (display.height - frame.height) / 2,
    }),
    positionLocked,
  });
  const { rect, edges, maxSize, dragHandlers } = placement;
  useMountEffect(() =>
    onFreeEscape((event) => {
      event.preventDefault();
      onClose();
    }),
  );

  const hoverGroup = card?.hoverGroup;
  const place = placement.ref;
  const attach = useCallback(
    (frame: HTMLElement) => {
      place(frame);
      const stopHover = hoverGroup?.(frame);
      return () => {
        place(null);
        stopHover?.();
      };
    },
    [place, hoverGroup],
  );

  /** The top left corner stays where it is, so there is room up to the display's far edges. */
  function largestSize() {
    const display = rect && displayOf(rect, viewportDisplays(viewport));
    if (!display) return maxSize;
    const width = display.x + display.width - rect.x;
    const height = display.y + display.height - rect.y;
    return unscaledRoom({ width, height }, scale);
  }
  const sizing: Sizing = {
    size,
    min: placementMemory.minSize(ownDisplay, scale),
    max: largestSize(),
    scale,
    resize(next) {
      placement.stay();
      placementMemory.resize(ownDisplay, next);
    },
  };

  const surface = hud ? OVERLAY_PANEL_SURFACE : OVERLAY_SOLID_SURFACE;
  const look = card
    ? card.shellStyle(edges)
    : { ...flushOutline(edges), background: hud ? 'transparent' : surface };
  const what = hud ? 'tool' : 'window';
  return (
    <section
      ref={attach}
      aria-label={label}
      data-overlay-dense=""
      data-dialog-tab={dialogTab}
      data-hud-surface={hud ? undefined : ''}
      data-position-locked={positionLocked || undefined}
      {...{ [HOVER_GROUP]: '' }}
      className={cn(
        'fixed top-0 left-0 flex flex-col overflow-hidden text-foreground',
        card ? card.className : 'border-white/10 border-solid',
        className,
      )}
      style={{
        zoom: scale,
        width: size.width,
        height: size.height,
        maxWidth: maxSize.width,
        maxHeight: maxSize.height,
        ...look,
      }}
    >
      <Header
        hud={hud}
        card={card}
        dragHandlers={dragHandlers}
        nudge={placement.nudge}
        background={card ? undefined : surface}
      >
        {leading}
        <h1 className={cn('min-w-0 truncate font-semibold', hud ? 'text-2xs' : 'text-xs')}>
          {title}
        </h1>
        {subtitle}
        <span className="flex-1" />
        {hud ? (
          <HoverChrome reveal="widget">
            {actions}
            <CloseButton label="Hide tool" tip="Hide · reopen from Tools" onClose={onClose} />
          </HoverChrome>
        ) : (
          <>
            {actions}
            <CloseButton label="Close" tip="Close · Esc" onClose={onClose} />
          </>
        )}
      </Header>
      <div className="flex min-h-0 flex-1 flex-col">{children}</div>
      <ResizeHandle {...sizing} axes="width" label={`Resize ${what} width`} />
      <ResizeHandle {...sizing} axes="height" label={`Resize ${what} height`} />
      <ResizeHandle {...sizing} axes="both" label={`Resize ${what}`} />
    </section>
  );
}

interface HeaderProps extends Pick<OverlayWindowProps, 'hud' | 'card'> {
  dragHandlers: object;
  nudge: (key: string, large: boolean) => boolean;
  background?: string;
  children: ReactNode;
}

function Header({ hud, card, dragHandlers, nudge, background, children }: HeaderProps) {
  const shared = {
    ...dragHandlers,
    ref: card?.titleBand,
    'data-hud-surface': card ? undefined : '',
    style: { background },
  };
  const grab = !card?.positionLocked && 'cursor-grab active:cursor-grabbing';
  if (!hud)
    return (
      <header
        {...shared}
        className={cn(
          'h-10 shrink-0 items-center gap-2 px-3',
          card?.compact ? SHOWN_ON_HOVER : 'flex',
          grab,
        )}
      >
        {children}
      </header>
    );

  function onKeyDown(event: KeyboardEvent) {
    // The buttons in the header have keys of their own.
    if (event.target !== event.currentTarget) return;
    if (nudge(event.key, event.shiftKey)) event.preventDefault();
  }
  return (
    <Tip
      content={
        window.bvOverlay.compositorPlacement
          ? 'Drag to move'
          : 'Drag to move · Arrow keys · Shift for larger steps'
      }
      side="bottom"
    >
      <div
        {...shared}
        role="toolbar"
        aria-label={movedByKeys('Move tool')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: its own keys move the window
        tabIndex={0}
        className={cn(
          'flex h-6 shrink-0 items-center gap-1.5 px-2 focus-visible:-outline-offset-2',
          grab,
        )}
        onKeyDown={onKeyDown}
      >
        {children}
      </div>
    </Tip>
  );
}

interface CloseButtonProps {
  label: string;
  tip: string;
  onClose: () => void;
}

/** What closes the window may be a request to the system, which takes no event. */
function CloseButton({ onClose, ...texts }: CloseButtonProps) {
  return (
    <ChromeButton {...texts} side="bottom" onClick={() => onClose()}>
      <X />
    </ChromeButton>
  );
}

type Sizing = Omit<Parameters<typeof useHudResize>[0], 'step' | 'axes'>;

const HANDLES = {
  width: {
    orientation: 'vertical',
    className: 'top-0 right-0 h-full w-1.5 cursor-ew-resize',
  },
  height: {
    orientation: 'horizontal',
    className: 'bottom-0 left-0 h-1.5 w-full cursor-ns-resize',
  },
  both: {
    orientation: undefined,
    className:
      'right-0 bottom-0 size-3.5 cursor-nwse-resize after:absolute after:right-1 after:bottom-1 after:size-1.5 after:border-white/40 after:border-r after:border-b',
  },
} as const;

interface ResizeHandleProps extends Sizing {
  axes: keyof typeof HANDLES;
  label: string;
}

function ResizeHandle({ axes, label, ...sizing }: ResizeHandleProps) {
  const handlers = useHudResize({ ...sizing, axes, step: RESIZE_STEP });
  const { orientation, className } = HANDLES[axes];
  const side = axes === 'height' ? 'height' : 'width';
  return (
    <Tip content="Drag to resize · arrow keys when focused">
      {/* biome-ignore lint/a11y/useSemanticElements: a line can't be dragged */}
      <div
        {...handlers}
        role="separator"
        aria-label={label}
        aria-orientation={orientation}
        aria-valuenow={sizing.size[side]}
        aria-valuemin={sizing.min[side]}
        aria-valuemax={sizing.max[side]}
        tabIndex={0}
        className={cn('absolute touch-none focus-visible:-outline-offset-2', className)}
      />
    </Tip>
  );
}
