import type { ComponentType } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Combobox, ComboboxContent, ComboboxInput, ComboboxList } from 'tessel/bindings/combobox';
import '../../kit-page/style.css';
import { showPlainList } from './plain-list';

const demos = import.meta.glob<{ default: ComponentType }>('../../kit-page/demos/*.tsx', {
  eager: true,
});

const kinds = ['Sword', 'Bow', 'Wächter', '아이온', 'Страж'];
const labels = Array.from({ length: 10_000 }, (_, at) => `${kinds[at % kinds.length]} ${at + 1}`);

function KitList() {
  return (
    <Combobox items={labels} autoHighlight="always">
      <ComboboxInput aria-label="Item" />
      <ComboboxContent>
        <ComboboxList style={{ height: 280, overflow: 'auto' }} />
      </ComboboxContent>
    </Combobox>
  );
}

/** Every component of the kit. */
function Everything() {
  return Object.entries(demos).map(([path, { default: Demo }]) => <Demo key={path} />);
}

const idle: (() => void)[] = [];

const place = document.getElementById('root')!;
let root = createRoot(place);

Object.assign(window, {
  requestIdleCallback: (run: () => void) => idle.push(run),

  /** Does what was left for when the page is idle. */
  rest() {
    while (idle.length) idle.shift()?.();
  },

  show(what: 'kit' | 'plain' | 'everything') {
    root.unmount();
    place.replaceChildren();
    if (what === 'plain') {
      showPlainList(place, labels);
      return;
    }
    root = createRoot(place);
    flushSync(() => root.render(what === 'kit' ? <KitList /> : <Everything />));
  },
});
