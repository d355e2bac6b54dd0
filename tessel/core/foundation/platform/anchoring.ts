import { type Align, type Box, isVertical, type Placement, type Size } from './placement';
import { opposite, type PhysicalSide } from './sides';

const NAMES = Symbol.for('tessel.anchor-names@1');

const names = new WeakMap<Element, string>();

let supported: boolean | undefined;

/** Whether the browser can keep a popup on its anchor by itself. */
export function supportsAnchoring(): boolean {
  supported ??=
    typeof CSS !== 'undefined' &&
    CSS.supports('position-anchor: --a') &&
    CSS.supports('position-try-fallbacks: flip-y') &&
    CSS.supports('position-visibility: always');
  return supported;
}

/** False while the page is pinched larger or an on-screen keyboard covers it. */
export function fillsLayoutViewport({ x, y, width, height }: Box): boolean {
  const root = document.documentElement;
  return (
    x === 0 &&
    y === 0 &&
    Math.abs(width - root.clientWidth) < 1 &&
    Math.abs(height - root.clientHeight) < 1
  );
}

function takesTime(durations: string): boolean {
  return durations.split(',').some((duration) => Number.parseFloat(duration) > 0);
}

export function anchorable(
  anchor: Element,
  box: Size,
  popup: Element,
  style: CSSStyleDeclaration,
  viewport: Box,
): boolean {
  return (
    supportsAnchoring() &&
    anchor.getRootNode() === popup.getRootNode() &&
    (box.width > 0 || box.height > 0) &&
    fillsLayoutViewport(viewport) &&
    !takesTime(style.transitionDuration) &&
    (style.animationName === 'none' || !takesTime(style.animationDuration))
  );
}

/** CSS knows no exponents that small; a layout unit has six decimals. */
function px(value: number): string {
  return `${Number(value.toFixed(6))}px`;
}

/** The rules of `computePlacement`, as far as declarations can say them. */
export function anchorStyles(
  name: string,
  side: PhysicalSide,
  align: Align,
  options: Pick<Placement, 'sideOffset' | 'alignOffset' | 'collisionPadding'>,
  size: Size,
): Record<string, string> {
  const { sideOffset, alignOffset, collisionPadding: padding } = options;
  const vertical = isVertical(side);
  const [first, second] = vertical ? ['left', 'right'] : ['top', 'bottom'];
  const length = vertical ? size.width : size.height;
  const ideal = {
    start: `anchor(${first}) + ${px(alignOffset)}`,
    center: `anchor(center) - ${px(length / 2 - alignOffset)}`,
    end: `anchor(${second}) - ${px(length + alignOffset)}`,
  }[align];
  const low = `max(${ideal}, min(${px(padding)}, anchor(${second})))`;
  const high = `max(100% - ${px(length + padding)}, anchor(${first}) - ${px(length)})`;
  return {
    [opposite[side]]: `round(anchor(${side}), 1px)`,
    [side]: 'auto',
    [`margin-${opposite[side]}`]: px(sideOffset),
    [`margin-${side}`]: px(padding),
    [first!]: `round(min(${low}, ${high}), 1px)`,
    'position-anchor': name,
    'position-try-fallbacks': vertical ? 'flip-y' : 'flip-x',
    'position-visibility': 'always',
  };
}

function inlineNames(anchor: HTMLElement): string[] {
  const list = anchor.style.getPropertyValue('anchor-name').split(',');
  return list.map((name) => name.trim()).filter(Boolean);
}

/** Several loads of this code in a page must not give out the same name. */
function nextName(): string {
  const page = globalThis as { [NAMES]?: { count: number } };
  page[NAMES] ??= { count: 0 };
  page[NAMES].count++;
  return `--ui-anchor-${page[NAMES].count}`;
}

export function nameAnchor(anchor: HTMLElement): string {
  let name = names.get(anchor);
  if (!name) {
    name = nextName();
    names.set(anchor, name);
  }
  if (!inlineNames(anchor).includes(name)) {
    const styled = getComputedStyle(anchor).getPropertyValue('anchor-name');
    const kept = styled && styled !== 'none' ? `${styled}, ` : '';
    anchor.style.setProperty('anchor-name', kept + name);
  }
  return name;
}

export function unnameAnchor(anchor: HTMLElement) {
  const name = names.get(anchor);
  const kept = inlineNames(anchor).filter((other) => other !== name);
  if (kept.length) anchor.style.setProperty('anchor-name', kept.join(', '));
  else anchor.style.removeProperty('anchor-name');
  if (anchor.getAttribute('style') === '') anchor.removeAttribute('style');
}
