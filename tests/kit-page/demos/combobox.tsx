import { type ReactNode, useRef, useState } from 'react';
import {
  Combobox,
  ComboboxClear,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxLabel,
  ComboboxList,
  type ComboboxProps,
  ComboboxTrigger,
} from 'tessel/bindings/combobox';
import type { ListItemEntry } from 'tessel/bindings/list-items';

export const title = 'Combobox';

const LIST =
  'flex max-h-[min(280px,var(--available-height))] flex-col w-(--anchor-width) rounded border border-line ' +
  'bg-raised py-1 text-text shadow-lg shadow-black/40 outline-none ' +
  '[&_[role=listbox]]:min-h-0 [&_[role=listbox]]:overflow-auto [&_[role=option]]:px-2 [&_[role=option]]:py-1 ' +
  '[&_[data-highlighted]]:bg-accent [&_[data-highlighted]]:text-white [&_[data-disabled]]:opacity-40 [&_[data-selected]]:font-semibold ' +
  '[&_[data-slot=combobox-group-label]]:px-2 [&_[data-slot=combobox-group-label]]:pt-2 ' +
  '[&_[data-slot=combobox-group-label]]:text-[0.6875rem] [&_[data-slot=combobox-group-label]]:text-muted';

const SMALL_BUTTON = 'px-1.5 text-muted hover:text-text';

const raiders: ListItemEntry[] = [
  { type: 'group', label: 'Tanks', items: ['Brünhild', 'Karak', 'Mira'] },
  {
    type: 'group',
    label: 'Healers',
    items: [
      { value: 'ash', label: 'Ash', keywords: ['guest'] },
      { value: 'noel', label: 'Noël' },
      { value: 'odo', label: 'Odo', disabled: true },
    ],
  },
];

const kinds = ['Sword', 'Bow', 'Wächter', '아이온', 'Страж'];

const many: ListItemEntry[] = Array.from({ length: 10_000 }, (_each, index) => ({
  value: index,
  label: `${kinds[index % kinds.length]} ${index + 1}`,
}));

function Field({ label, before, ...props }: ComboboxProps & { label: string; before?: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  return (
    <Combobox items={raiders} {...props}>
      <div className="grid gap-1">
        <ComboboxLabel className="text-muted">{label}</ComboboxLabel>
        <div
          ref={box}
          className="flex min-h-7 flex-wrap items-center gap-1 rounded border border-line bg-surface px-1 focus-within:border-accent has-data-disabled:opacity-50"
        >
          {before}
          <ComboboxInput
            placeholder="Search"
            className="min-w-20 flex-1 bg-transparent px-1 outline-none"
          />
          <ComboboxClear aria-label="Clear" className={SMALL_BUTTON}>
            ✕
          </ComboboxClear>
          <ComboboxTrigger aria-label={`Show ${label}`} className={SMALL_BUTTON}>
            ▾
          </ComboboxTrigger>
        </div>
      </div>
      <ComboboxContent className={LIST} anchor={() => box.current}>
        <ComboboxList />
        <ComboboxEmpty className="text-muted data-empty:px-2 data-empty:py-1">
          Nothing
        </ComboboxEmpty>
      </ComboboxContent>
    </Combobox>
  );
}

function Several() {
  const [value, setValue] = useState<string[]>(['Mira']);
  const chips = value.map((each) => (
    <span key={each} className="rounded bg-line px-1.5">
      {each}
    </span>
  ));
  return (
    <Field
      label="Several, at most three, or any other name"
      multiple
      maxSelected={3}
      allowCustomValue
      value={value}
      onValueChange={setValue}
      before={chips}
    />
  );
}

function InPopup() {
  return (
    <Combobox items={raiders} autoHighlight="always">
      <ComboboxTrigger className="h-7 rounded border border-line bg-surface px-2 text-left">
        The text field stands in the popup ▾
      </ComboboxTrigger>
      <ComboboxContent className={LIST}>
        <ComboboxInput
          aria-label="Search"
          placeholder="Search"
          className="border-b border-line bg-raised px-2 py-1 outline-none focus:border-accent"
        />
        <ComboboxList />
      </ComboboxContent>
    </Combobox>
  );
}

function WinnerForm() {
  const [sent, setSent] = useState('');
  return (
    <form
      className="grid gap-3 rounded border border-line bg-surface p-3"
      onSubmit={(event) => {
        event.preventDefault();
        setSent(JSON.stringify([...new FormData(event.currentTarget)]));
      }}
    >
      <Field label="Winner" name="winner" required autoHighlight />
      <div className="flex items-center gap-2">
        <button type="submit" className="rounded bg-accent px-2 py-0.5 text-white">
          Send
        </button>
        <button type="reset" className="rounded bg-raised px-2 py-0.5">
          Reset
        </button>
        <output className="text-muted">{sent}</output>
      </div>
    </form>
  );
}

export default function ComboboxDemo() {
  return (
    <div className="grid max-w-sm gap-4">
      <Field label="First match highlighted" autoHighlight defaultValue="ash" />
      <Several />
      <Field label="Disabled" disabled defaultValue="Karak" />
      <Field label="10,000 options" items={many} autoHighlight />
      <InPopup />
      <WinnerForm />
    </div>
  );
}
