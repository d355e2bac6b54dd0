import { type ComponentType, useState } from 'react';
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

let renderAgain = () => {};

/** Every component of the kit, beside a field that has nothing to do with them. */
function Everything() {
  const [, setCount] = useState(0);
  renderAgain = () => flushSync(() => setCount((count) => count + 1));
  return (
    <>
      <input aria-label="Apart" />
      {Object.entries(demos).map(([path, { default: Demo }]) => (
        <Demo key={path} />
      ))}
    </>
  );
}

const place = document.getElementById('root')!;
let root = createRoot(place);

Object.assign(window, {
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
  renderAgain: () => renderAgain(),
});
