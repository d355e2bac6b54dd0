/** Tells of an element's size, as it is and after every change, until it is stopped. */
export function followSize(
  element: Element,
  onSize: ResizeObserverCallback,
  box?: ResizeObserverBoxOptions,
): () => void {
  const observer = new ResizeObserver(onSize);
  observer.observe(element, { box });
  return () => observer.disconnect();
}
