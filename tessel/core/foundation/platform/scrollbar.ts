/** An element's border box, and the padding box within it, which its scrollbars leave out. */
interface ScrollbarBox {
  width: number;
  height: number;
  clientLeft: number;
  clientTop: number;
  clientWidth: number;
  clientHeight: number;
  borders: { top: number; right: number; bottom: number; left: number };
}

/**
 * The end is left out, so a point at exactly `start` plus the size counts as past the box.
 */
function isWithin(value: number, start: number, end: number): boolean {
  return start <= value && value < end;
}

/** Whether a point, counted from the border box's corner, lies on a scrollbar or between two. */
export function onScrollbar({ x, y }: { x: number; y: number }, box: ScrollbarBox): boolean {
  const { width, height, clientLeft, clientTop, clientWidth, clientHeight, borders } = box;
  const insideBorders =
    isWithin(x, borders.left, width - borders.right) &&
    isWithin(y, borders.top, height - borders.bottom);
  // With a width of 200, borders of 2, a `clientLeft` of 2 and a `clientWidth` of 181, x from 183
  // up to 198 lies inside the borders but past the padding box, hence on the scrollbar.
  const insidePadding =
    isWithin(x, clientLeft, clientLeft + clientWidth) &&
    isWithin(y, clientTop, clientTop + clientHeight);
  return insideBorders && !insidePadding;
}

export function pressedScrollbar(
  { clientX, clientY }: { clientX: number; clientY: number },
  target: Node | null | undefined,
): boolean {
  if (target?.nodeType !== Node.ELEMENT_NODE) return false;
  const el = target as Element;
  const { clientLeft, clientTop, clientWidth, clientHeight } = el;
  // The root's client size is that of the viewport without its scrollbars, so client coordinates
  // compare with it directly.
  if (el === el.ownerDocument.documentElement) {
    return clientX >= clientWidth || clientY >= clientHeight;
  }
  // Inline elements report a client size of zero; without this exit all of their box within the
  // borders would pass for scrollbar.
  if (!clientWidth && !clientHeight) return false;
  const { x, y, width, height } = el.getBoundingClientRect();
  const style = getComputedStyle(el);
  // Gives 2 for `2px`, and 0 for a width that doesn't parse.
  const border = (edge: string) =>
    Number.parseFloat(style.getPropertyValue(`border-${edge}-width`)) || 0;
  return onScrollbar(
    { x: clientX - x, y: clientY - y },
    {
      width,
      height,
      clientLeft,
      clientTop,
      clientWidth,
      clientHeight,
      borders: {
        top: border('top'),
        right: border('right'),
        bottom: border('bottom'),
        left: border('left'),
      },
    },
  );
}
