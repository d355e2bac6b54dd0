interface LayoutPoint {
  x: number;
  y: number;
}

interface LayoutSize {
  width: number;
  height: number;
}

/** Where an item lies in a container's scrollable content, in unscaled pixels. */
export interface LayoutBox extends LayoutSize {
  left: number;
  top: number;
  /** From the item's end to the end of the scrollable content. */
  right: number;
  bottom: number;
}

function isTransformed(el: Element) {
  const { transform, translate, scale, rotate } = getComputedStyle(el);
  return [transform, translate, scale, rotate].some((value) => value !== 'none');
}

/** Whether scrolling or transforms between the two make their boxes on screen unreliable. */
export function movesRects(node: Element, parent: Element): boolean {
  for (let at: Element | null = node; at && at !== parent; at = at.parentElement) {
    if (at !== node && (at.scrollLeft !== 0 || at.scrollTop !== 0)) return true;
    if (isTransformed(at)) return true;
  }
  return false;
}

function borderOf(el: Element): LayoutPoint {
  const style = getComputedStyle(el);
  return {
    x: Number.parseFloat(style.borderLeftWidth) || 0,
    y: Number.parseFloat(style.borderTopWidth) || 0,
  };
}

/** The position from the offset parent's border edge, with fractions where they can be trusted. */
export function offsetIn(node: HTMLElement, parent: HTMLElement): LayoutPoint {
  const border = borderOf(parent);
  const whole = { x: node.offsetLeft + border.x, y: node.offsetTop + border.y };
  if (parent === parent.ownerDocument.body || movesRects(node, parent)) return whole;
  const [inner, outer] = [node.getBoundingClientRect(), parent.getBoundingClientRect()];
  const { width, height } = layoutSize(parent);
  const x = ((inner.left - outer.left) * width) / outer.width + parent.scrollLeft;
  const y = ((inner.top - outer.top) * height) / outer.height + parent.scrollTop;
  return {
    x: Math.abs(x - whole.x) < 1 ? x : whole.x,
    y: Math.abs(y - whole.y) < 1 ? y : whole.y,
  };
}

export function layoutOrigin(el: HTMLElement): LayoutPoint {
  let at = el;
  let [x, y] = [0, 0];
  for (let parent = at.offsetParent; parent; parent = at.offsetParent) {
    const offset = offsetIn(at, parent as HTMLElement);
    x += offset.x;
    y += offset.y;
    at = parent as HTMLElement;
  }
  return { x: x + at.offsetLeft, y: y + at.offsetTop };
}

/** The border box as the styles compute it, with fractions; NaN where they give no length. */
export function styledSize(style: CSSStyleDeclaration): LayoutSize {
  const along = (size: 'width' | 'height', edges: readonly string[]) => {
    const length = Number.parseFloat(style[size]);
    if (style.boxSizing === 'border-box') return length;
    return edges
      .flatMap((edge) => [`padding-${edge}`, `border-${edge}-width`])
      .reduce((sum, name) => sum + (Number.parseFloat(style.getPropertyValue(name)) || 0), length);
  };
  return { width: along('width', ['left', 'right']), height: along('height', ['top', 'bottom']) };
}

export function layoutSize(el: HTMLElement): LayoutSize {
  const { width, height } = styledSize(getComputedStyle(el));
  return {
    width: Number.isFinite(width) ? width : el.offsetWidth,
    height: Number.isFinite(height) ? height : el.offsetHeight,
  };
}

export function layoutBox(el: HTMLElement, container: HTMLElement): LayoutBox {
  const [from, to, border] = [layoutOrigin(container), layoutOrigin(el), borderOf(container)];
  const { width, height } = layoutSize(el);
  const left = to.x - from.x - border.x;
  const top = to.y - from.y - border.y;
  return {
    left,
    top,
    width,
    height,
    right: container.scrollWidth - (left + width),
    bottom: container.scrollHeight - (top + height),
  };
}
