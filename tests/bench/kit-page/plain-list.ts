const ROW = 20;
const ROWS = 20;

const fold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** The plainest list with a search: no component, no option, and only as many rows as fit. */
export function showPlainList(place: HTMLElement, labels: readonly string[]) {
  place.innerHTML =
    '<input role="combobox" aria-controls="list" aria-expanded="false">' +
    '<div id="list" role="listbox" hidden style="height: 280px; overflow: auto"></div>';
  const input = place.querySelector('input')!;
  const list = place.querySelector('div')!;
  const folded = labels.map(fold);
  let highlighted = 0;

  function highlight(at: number) {
    const next = list.children[at];
    if (!next) return;
    list.children[highlighted]?.removeAttribute('data-highlighted');
    next.setAttribute('data-highlighted', '');
    next.scrollIntoView({ block: 'nearest' });
    input.setAttribute('aria-activedescendant', next.id);
    highlighted = at;
  }

  function show() {
    const query = fold(input.value);
    const found = labels.filter((_label, at) => folded[at]!.includes(query));
    const rows = found
      .slice(0, ROWS)
      .map((label, at) => `<div role="option" id="row-${at}">${label}</div>`);
    const rest = Math.max(0, found.length - ROWS) * ROW;
    list.innerHTML = `${rows.join('')}<div style="height: ${rest}px"></div>`;
    list.hidden = false;
    input.setAttribute('aria-expanded', 'true');
    highlight(0);
  }

  input.addEventListener('input', show);
  input.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') {
      list.hidden = true;
      input.setAttribute('aria-expanded', 'false');
      input.value = '';
    } else if (key === 'ArrowDown') {
      if (list.hidden) show();
      else highlight(highlighted + 1);
    }
  });
}
