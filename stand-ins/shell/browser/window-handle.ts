/**
 * Whether pressing a point of a page moves its window. Each part with a say in it overrules those
 * before it in the document, whatever is drawn above; the top layer comes last. Runs inside the page.
 */
export function isWindowHandle(x: number, y: number): boolean {
  const page = [...document.querySelectorAll('*')];
  const above = page.filter((element) => element.matches('dialog:modal, :popover-open'));
  const inOrder = [...page, ...above.flatMap((top) => [top, ...top.querySelectorAll('*')])];
  return inOrder.reduce((isHandle, element) => {
    const style = getComputedStyle(element);
    const region = style.getPropertyValue('-webkit-app-region');
    if ((region !== 'drag' && region !== 'no-drag') || style.visibility !== 'visible') {
      return isHandle;
    }
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const isInside = x >= left && x < right && y >= top && y < bottom;
    return isInside ? region === 'drag' : isHandle;
  }, false);
}
