export interface PageReading {
  /** Each is found as `[data-control="ID"]` until the page is read again. */
  controls: { id: string; name: string; takesText: boolean }[];
  dialogs: number;
  loading: boolean;
  /** What nobody should have to read. */
  nonsense: string[];
}

/** What a page shows and offers to press. Runs inside the page. */
export function readPage(): PageReading {
  const CONTROLS = 'a[href], button, input, select, summary, textarea, [tabindex="0"][role]';
  const SPOKEN = ['aria-label', 'alt', 'placeholder', 'title'];
  const NONSENSE =
    /(?<!:)\b(undefined|null|NaN|Infinity|Invalid Date\w*|[A-Z]\w*Error)\b|\[object |\[CONVEX|Request ID|This screen couldn't load/;

  const dialogs = document.querySelectorAll('dialog:modal');
  const top = dialogs[dialogs.length - 1] ?? document;
  const tab = document.querySelector('main [role=tab][aria-selected=true]');
  const place = `${document.querySelector('h1')?.textContent ?? ''} ${tab?.textContent ?? ''}`;

  function isInReach(element: Element) {
    const { x, y, width, height } = element.getBoundingClientRect();
    const there = document.elementFromPoint(x + width / 2, y + height / 2);
    // Nothing is there yet where the page has to be scrolled to.
    return width > 0 && (!there || element.contains(there) || there.contains(element));
  }

  for (const element of document.querySelectorAll('[data-control]'))
    element.removeAttribute('data-control');
  const controls = [...top.querySelectorAll(CONTROLS)]
    .filter((element) => !element.matches(':disabled, [aria-hidden=true]') && isInReach(element))
    .map((element, index) => {
      const id = `${index}`;
      element.setAttribute('data-control', id);
      const words = element.ariaLabel ?? element.textContent;
      const name = `${element.closest('nav') ? '' : place} ${element.tagName} ${words}`;
      const takesText = element.matches('textarea, input:not([type=checkbox], [type=range])');
      // The same control beside another number or time is no other one.
      return { id, name: name.replace(/\d+/g, '0').slice(0, 100), takesText };
    });

  const spoken = [...document.querySelectorAll(SPOKEN.map((name) => `[${name}]`).join())];
  const texts = [
    // biome-ignore lint/performance/useDomNodeTextContent: only what can be read counts
    ...document.body.innerText.split('\n'),
    ...spoken.flatMap((element) => SPOKEN.map((name) => element.getAttribute(name) ?? '')),
  ];
  return {
    controls,
    dialogs: dialogs.length,
    loading: document.querySelector('[role=status][aria-label^=Loading]') !== null,
    nonsense: texts.filter((text) => NONSENSE.test(text)),
  };
}
