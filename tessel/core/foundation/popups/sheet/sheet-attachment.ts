import { on } from '../../kernel/events';
import type { Cleanup } from '../../kernel/types';
import { contentScroll } from '../../motion/content-scroll';
import type { MachineConfig, SnapReason } from '../../motion/machine';
import { type SheetPhysics, sheetPhysics } from '../../motion/physics';
import {
  findSnapIndex,
  isAtOrBelow,
  type ResolvedSnapPoint,
  resolveSnapPoints,
  type SnapPoint,
} from '../../motion/snap-points';
import { isIOS, isRTL } from '../../platform/env';
import { trackKeyboard } from '../../platform/keyboard';
import { composedContains } from '../../platform/platform';
import type { PhysicalSide, Side } from '../../platform/sides';
import { dimThemeColor, type ThemeColor } from '../theme-color';
import { isVertical, resolveSide, sizeAlong } from './sheet-axis';
import { closedExtentFor, type DriverOptions, setStyles } from './sheet-driver';
import { createSheetEffects, type SheetOutlet } from './sheet-effects';
import { focusInPlace, revealFocused } from './sheet-focus';
import { createPointerDriver } from './sheet-pointer';
import { createScrollSnapDriver, HOST_OVERHANG, usesScrollSnap } from './sheet-scroll-snap';

type Maybe<Value> = Value | null | undefined;

/** What a sheet is made with. Functions without arguments are asked anew each time. */
interface SheetSettings {
  side(): Side;
  snapPoints(): readonly SnapPoint[];
  /** Where the sheet opens, and stays while its sizes change. */
  snapPoint(): Maybe<SnapPoint>;
  /** Whether a swipe may close the sheet. */
  dismissible(): boolean;
  /** The largest point at which the page behind stays usable. */
  modalAbove(): Maybe<SnapPoint>;
  driver(): 'auto' | 'pointer' | 'scroll-snap';
  /** Swiping over the content opens the sheet fully before it scrolls. */
  expandOnScroll(): boolean;
  physics(): Maybe<Partial<SheetPhysics>>;
  backdrop(): Maybe<HTMLElement>;
  /** The page is dimmed by the host's own backdrop. */
  hostBackdrop: boolean;
  outlets(): readonly SheetOutlet[];
  /** The sheet that this one is stacked on. */
  parent(): Maybe<SheetRecord>;
  themeColor(): boolean;
  /** Keeps the browser from going back when a finger starts at the edge of the screen. */
  preventEdgeSwipe(): boolean;
  canMouseDrag(target: Element): boolean;
  onSnap(point: SnapPoint, reason: SnapReason, event?: Event): void;
  /** Null: the sheet has closed. */
  onRest(point: SnapPoint | null): void;
  onDismissAttempt(event?: Event): void;
  onDragChange(dragging: boolean): void;
  onLayout(layout: { side: PhysicalSide; snapPoints: readonly ResolvedSnapPoint[] }): void;
}

interface Required {
  /** Covers the page and holds the sheet. */
  host: HTMLElement;
  /** A swipe has closed the sheet. */
  onDismiss(event?: Event): void;
}

export type SheetOptions = Required & {
  [Name in keyof SheetSettings]?: SheetSettings[Name] | undefined;
};

export interface SheetRecord {
  element: HTMLElement;
  readonly parent: Maybe<SheetRecord>;
  open(animate: boolean): void;
  close(): void;
  snapTo(point: SnapPoint, reason: SnapReason): void;
  nudge(): void;
  snapPoints(): readonly ResolvedSnapPoint[];
  /** Null while the sheet is closing. */
  target(): SnapPoint | null;
  isInteractiveAt(point: Maybe<SnapPoint>): boolean;
  /** Measures again, and lays the sheet out anew when something has changed. */
  refresh(): void;
  destroy(): void;
}

const CONTROLS =
  'a[href], button, label, summary, [role="button"], [role="link"], [role="slider"], ' +
  '[tabindex]:not([tabindex="-1"])';

/** Where browsers start to swipe back, in px from the side of the window. */
const EDGE_ZONE = 24;

const KEYBOARD_MOTION = { duration: 250, easing: 'cubic-bezier(0.38, 0.7, 0.125, 1)' };

const SHEET_STYLES = {
  'pointer-events': 'auto',
  'overscroll-behavior': 'contain',
  'will-change': 'translate',
};

const sheets = new Set<Node>();

/** The nearest sheet around a target. */
export function sheetAt(target: EventTarget | null) {
  for (let at = target as Node | null; at; at = at.parentNode ?? (at as ShadowRoot).host ?? null) {
    if (sheets.has(at)) return at as HTMLElement;
    // A popup that lies above the sheet doesn't move with it, wherever it was rendered.
    if ((at as Partial<Element>).hasAttribute?.('popover')) return undefined;
  }
  return undefined;
}

/** Whether a mouse that presses here may drag the sheet. */
export function isDragSurface(target: Element) {
  return !target.closest(CONTROLS);
}

function hostStyles(host: HTMLElement, side: PhysicalSide) {
  const atEnd = side === 'bottom' || side === (isRTL(host) ? 'left' : 'right');
  return {
    position: 'fixed',
    inset: '0 0 var(--keyboard-inset, 0px) 0',
    width: 'auto',
    height: 'auto',
    'max-width': 'none',
    'max-height': 'none',
    margin: '0',
    padding: '0',
    border: '0',
    background: 'transparent',
    color: 'inherit',
    overflow: 'visible',
    display: 'flex',
    'flex-direction': isVertical(side) ? 'column' : 'row',
    'justify-content': atEnd ? 'flex-end' : 'flex-start',
    'pointer-events': 'none',
  };
}

const DEFAULTS: SheetSettings = {
  side: () => 'bottom',
  snapPoints: () => ['content'],
  snapPoint: () => null,
  dismissible: () => true,
  modalAbove: () => undefined,
  driver: () => 'auto',
  expandOnScroll: () => true,
  physics: () => undefined,
  backdrop: () => undefined,
  hostBackdrop: false,
  outlets: () => [],
  parent: () => undefined,
  themeColor: () => false,
  preventEdgeSwipe: () => false,
  canMouseDrag: isDragSurface,
  onSnap() {},
  onRest() {},
  onDismissAttempt() {},
  onDragChange() {},
  onLayout() {},
};

function withDefaults(given: SheetOptions): Required & SheetSettings {
  const set = Object.entries(given).filter(([, value]) => value !== undefined);
  return { ...DEFAULTS, ...(Object.fromEntries(set) as typeof given & SheetSettings) };
}

/** Makes an element a sheet that slides in from an edge of the page. */
export function attachSheet(sheet: HTMLElement, given: SheetOptions): SheetRecord {
  const options = withDefaults(given);
  const { host } = options;
  const doc = sheet.ownerDocument;
  const view = doc.defaultView!;
  const lessMotion = view.matchMedia('(prefers-reduced-motion: reduce)');

  let side = resolveSide(options.side(), sheet);
  let points: readonly ResolvedSnapPoint[] = [];
  let size = 0;
  let isMeasured = false;
  let isDestroyed = false;
  let revealsAtRest = false;
  let ancestors: HTMLElement[] = [];
  let themeColor: ThemeColor | undefined;
  let restoreBackdrop: Cleanup | undefined;
  let physicsSource: Maybe<Partial<SheetPhysics>>;
  let topBefore = 0;
  let viewportHeight: number | undefined;
  let slide: Animation | undefined;

  const isScrolled = usesScrollSnap({
    driver: options.driver(),
    side,
    modalAbove: options.modalAbove(),
    expandOnScroll: options.expandOnScroll(),
  });

  sheets.add(sheet);
  let restoreHost = setStyles(host, hostStyles(host, side));
  const restoreSheet = setStyles(sheet, SHEET_STYLES);

  const effects = createSheetEffects({
    sheet,
    backdrop: options.backdrop,
    dimmed: options.hostBackdrop ? host : undefined,
    outlets: options.outlets,
    ancestors: () => ancestors,
    themeColor: (dim) => themeColor?.write(dim),
  });

  const config: MachineConfig = {
    snapPoints: [],
    dimension: 0,
    dismissible: true,
    expandOnScroll: true,
    physics: sheetPhysics.ios,
    contentScroll,
  };

  function readConfig() {
    const source = options.physics();
    if (source !== physicsSource) config.physics = { ...sheetPhysics.ios, ...source };
    physicsSource = source;
    config.dismissible = options.dismissible();
    config.expandOnScroll = options.expandOnScroll();
    return config;
  }

  const pointOf = (id: string | null) => points.find((point) => point.id === id);

  /** The id of the point that the author wants the sheet at. */
  const wantedId = () => points[findSnapIndex(points, options.snapPoint())]?.id;

  const isInteractiveAt = (point: Maybe<SnapPoint>) =>
    isAtOrBelow(points, point, options.modalAbove());

  function resolvePoints(container: number): readonly ResolvedSnapPoint[] {
    const fontSize = Number.parseFloat(view.getComputedStyle(doc.documentElement).fontSize);
    const context = { container, content: size, rootFontSize: fontSize || 16 };
    const resolved = resolveSnapPoints(options.snapPoints(), context);
    if (resolved.length) return resolved;
    return [{ id: 'content', value: 'content', extent: size, ids: ['content'] }];
  }

  /** Answers whether the layout has changed. */
  function measure() {
    const resolvedSide = resolveSide(options.side(), sheet);
    if (resolvedSide !== side) {
      side = resolvedSide;
      restoreHost();
      restoreHost = setStyles(host, hostStyles(host, side));
    }
    const inner = isVertical(side) ? host.clientHeight : host.clientWidth;
    const container = isScrolled ? inner - HOST_OVERHANG : inner;
    viewportHeight ??= view.visualViewport?.height;
    const sizeBefore = size;
    size = sizeAlong(sheet, side);
    const before = points;
    points = resolvePoints(container);
    const changed =
      container !== config.dimension ||
      points.length !== before.length ||
      points.some(({ id, extent }, at) => {
        const old = before[at]!;
        return id !== old.id || Math.abs(extent - old.extent) >= 0.5;
      });
    config.snapPoints = points.map(({ id, extent }) => ({ id, extent }));
    config.dimension = container;
    effects.configure(
      points.map(({ extent }) => extent),
      findSnapIndex(points, options.modalAbove()),
    );
    if (changed) options.onLayout({ side, snapPoints: points });
    return changed || Math.abs(size - sizeBefore) >= 0.5;
  }

  function relayout(immediate: boolean) {
    if (isDestroyed) return;
    const isFirst = !isMeasured;
    isMeasured = true;
    if (measure() && !isFirst) driver.relayout(immediate, wantedId());
  }

  const reveal = () => revealFocused(sheet, !lessMotion.matches);

  const driverOptions: DriverOptions = {
    sheet,
    host,
    side: () => side,
    config: readConfig,
    size: () => size,
    closedExtent: () => closedExtentFor(side),
    reducedMotion: () => lessMotion.matches,
    owns: (target) => sheetAt(target) === sheet,
    canMouseDrag: options.canMouseDrag,
    isInteractive: (id) => isInteractiveAt(pointOf(id)?.value),
    onSnap(id, reason, event) {
      const point = pointOf(id);
      if (point) options.onSnap(point.value, reason, event);
    },
    onRest(id) {
      if (isDestroyed) return;
      const point = pointOf(id);
      effects.apply(point?.extent ?? closedExtentFor(side), { rest: true });
      options.onRest(point?.value ?? null);
      if (!revealsAtRest || id === null) return;
      revealsAtRest = false;
      reveal();
    },
    onDismiss: options.onDismiss,
    onDismissAttempt: options.onDismissAttempt,
    onDragChange: options.onDragChange,
    onFrame(extent) {
      if (!isDestroyed) effects.apply(extent);
    },
    onMotion(motion) {
      if (!isDestroyed) effects.play(motion);
    },
    onMotionStart(time) {
      if (!isDestroyed) effects.sync(time);
    },
  };
  readConfig();
  const driver = (isScrolled ? createScrollSnapDriver : createPointerDriver)(driverOptions);
  sheet.dataset.driver = isScrolled ? 'scroll-snap' : 'pointer';

  /** Lets the sheet move along with the keyboard, which has changed its place at once. */
  function followKeyboard() {
    relayout(true);
    reveal();
    const height = view.visualViewport?.height;
    if (height === viewportHeight) return;
    viewportHeight = height;
    slide?.cancel();
    const shift = topBefore - sheet.getBoundingClientRect().top;
    if (Math.abs(shift) < 1 || lessMotion.matches) return;
    slide = host.animate({ translate: [`0 ${shift}px`, '0 0'] }, KEYBOARD_MOTION);
  }

  function guardEdge(event: TouchEvent) {
    const x = event.touches[0]?.clientX;
    if (!event.cancelable || x === undefined) return;
    if (x > EDGE_ZONE && x < view.innerWidth - EDGE_ZONE) return;
    const { target } = event;
    const isOver = composedContains(host, target) || composedContains(options.backdrop(), target);
    if (isOver) event.preventDefault();
  }

  const sizes = new ResizeObserver(() => relayout(false));
  sizes.observe(sheet);
  sizes.observe(host);

  const active = { capture: true, passive: false };
  const stops = [
    () => sizes.disconnect(),
    trackKeyboard(host, {
      before() {
        topBefore = sheet.getBoundingClientRect().top;
      },
      after: followKeyboard,
    }),
    on(sheet, 'focusin', () => {
      if (driver.isMoving()) revealsAtRest = true;
      else reveal();
    }),
  ];
  if (options.preventEdgeSwipe()) stops.push(on(doc, 'touchstart', guardEdge, active));
  if (isIOS()) {
    const focus = (event: TouchEvent) => {
      if (!driver.isMoving()) focusInPlace(sheet, event);
    };
    stops.push(on(doc, 'touchend', focus, active));
  }

  return {
    element: sheet,
    get parent() {
      return options.parent();
    },

    open(animate) {
      if (isDestroyed) return;
      ancestors = [];
      for (let at = options.parent(); at; at = at.parent) ancestors.push(at.element);
      isMeasured = true;
      measure();
      readConfig();
      if (options.themeColor()) themeColor ??= dimThemeColor(doc, config.physics.dim);
      if (animate) effects.apply(closedExtentFor(side));
      restoreBackdrop?.();
      const backdrop = options.backdrop();
      restoreBackdrop = backdrop ? setStyles(backdrop, { 'will-change': 'opacity' }) : undefined;
      driver.open(wantedId() ?? points[0]!.id, animate);
    },

    close() {
      if (!isDestroyed) driver.close();
    },

    snapTo(point, reason) {
      const found = points[findSnapIndex(points, point)];
      if (isDestroyed || !found || found.id === driver.target()) return;
      driver.snapTo(found.id, reason);
    },

    nudge() {
      if (!isDestroyed) driver.nudge();
    },

    snapPoints: () => points,
    target: () => pointOf(driver.target())?.value ?? null,
    isInteractiveAt,
    refresh: () => relayout(false),

    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      slide?.cancel();
      for (const stop of stops) stop();
      driver.destroy();
      effects.destroy();
      restoreBackdrop?.();
      themeColor?.restore();
      restoreHost();
      restoreSheet();
      delete sheet.dataset.driver;
      sheets.delete(sheet);
    },
  };
}
