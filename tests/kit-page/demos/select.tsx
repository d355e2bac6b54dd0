import { type ReactNode, useState } from 'react';
import type { ListItemEntry } from 'tessel/bindings/list-items';
import {
  Select,
  SelectClear,
  SelectContent,
  SelectGroup,
  SelectGroupLabel,
  SelectInput,
  SelectItem,
  SelectItemIndicator,
  SelectItems,
  SelectList,
  type SelectProps,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from 'tessel/bindings/select';

export const title = 'Select';

const look = {
  trigger:
    'flex h-7 w-full items-center justify-between gap-2 rounded border border-line bg-surface px-2 text-left ' +
    'data-disabled:opacity-50 data-placeholder:text-muted',
  content:
    'max-h-[min(280px,var(--available-height))] w-(--anchor-width) overflow-auto rounded border border-line ' +
    'bg-raised py-1 text-text shadow-lg shadow-black/40 outline-none ' +
    '[&_[role=option]]:px-2 [&_[role=option]]:py-1 [&_[role=option]]:outline-none ' +
    '[&_[data-highlighted]]:bg-accent [&_[data-highlighted]]:text-white [&_[data-disabled]]:opacity-40 [&_[data-selected]]:font-semibold ' +
    '[&_[data-slot=select-group-label]]:px-2 [&_[data-slot=select-group-label]]:pt-2 ' +
    '[&_[data-slot=select-group-label]]:text-[0.6875rem] [&_[data-slot=select-group-label]]:text-muted ' +
    '[&_[data-slot=select-separator]]:my-1 [&_[data-slot=select-separator]]:h-px ' +
    '[&_[data-slot=select-separator]]:bg-line',
};

function Trigger({ label, children }: { label?: string; children?: ReactNode }) {
  return (
    <SelectTrigger aria-label={label} className={look.trigger}>
      <span className="truncate">{children ?? <SelectValue />}</span>
      <span aria-hidden="true" className="text-muted">
        ▾
      </span>
    </SelectTrigger>
  );
}

const drinks: ListItemEntry[] = [
  'Water',
  { type: 'separator' },
  {
    type: 'group',
    label: 'Hot',
    items: [
      { value: 'green', label: 'Green tea', keywords: ['sencha'] },
      { value: 'black', label: 'Black tea' },
      { value: 'coffee', label: 'Coffee' },
      { value: 'cocoa', label: 'Cocoa', disabled: true },
    ],
  },
  { type: 'group', label: 'Cold', items: ['Lemonade', 'Iced tea', 'Cola'] },
];

const words = ['아이온', 'Wächter', 'Страж', 'Sentinel'];

const many: ListItemEntry[] = Array.from({ length: 10_000 }, (_each, index) => ({
  value: index,
  label: `${words[index % words.length]} ${index + 1}`,
}));

function Field({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid gap-1">
      <span className="text-muted">{label}</span>
      {children}
    </div>
  );
}

function Drinks(props: SelectProps) {
  return (
    <Select items={drinks} placeholder="Choose a drink" {...props}>
      <Trigger label="Drink" />
      <SelectContent className={look.content} />
    </Select>
  );
}

function Servers() {
  return (
    <Select defaultValue={{ id: 2 }} placeholder="Choose a server">
      <Trigger label="Server" />
      <SelectContent className={look.content} alignItemWithTrigger>
        <SelectGroup>
          <SelectGroupLabel>Europe</SelectGroupLabel>
          {['Siel', 'Nezekan', 'Vaizel'].map((name, id) => (
            <SelectItem key={name} value={{ id }}>
              {name} <SelectItemIndicator>✓</SelectItemIndicator>
            </SelectItem>
          ))}
        </SelectGroup>
        <SelectSeparator />
        <SelectItem value="test">Test server</SelectItem>
      </SelectContent>
    </Select>
  );
}

function Long({ search = false }: { search?: boolean }) {
  return (
    <Select items={many} defaultValue={search ? undefined : 5000} placeholder="One of 10,000">
      <Trigger label={search ? 'Searched' : 'Long'} />
      <SelectContent className={`${look.content} flex flex-col`}>
        {(state) => (
          <>
            {search && (
              <SelectInput
                aria-label="Search"
                placeholder="Search"
                className="border-b border-line bg-raised px-2 py-1 outline-none focus:border-accent"
              />
            )}
            <SelectList className="min-h-0 overflow-auto">
              <SelectItems items={state.items} />
            </SelectList>
          </>
        )}
      </SelectContent>
    </Select>
  );
}

function OrderForm() {
  const [locked, setLocked] = useState(false);
  const [sent, setSent] = useState('');
  return (
    <form
      className="grid gap-3 rounded border border-line bg-surface p-3"
      onSubmit={(event) => {
        event.preventDefault();
        setSent(JSON.stringify([...new FormData(event.currentTarget)]));
      }}
    >
      <fieldset disabled={locked} className="grid gap-3">
        <Drinks name="drink" required />
        <Select multiple name="extras" items={['Milk', 'Sugar', 'Lemon', 'Ice']}>
          <div className="flex gap-2">
            <Trigger label="Extras">
              <SelectValue placeholder="No extras" maxLabels={2} />
            </Trigger>
            <SelectClear className="rounded bg-line px-2">Clear</SelectClear>
          </div>
          <SelectContent className={look.content} />
        </Select>
      </fieldset>
      <div className="flex items-center gap-2">
        <button type="submit" className="rounded bg-accent px-2 py-0.5 text-white">
          Send
        </button>
        <button type="reset" className="rounded bg-raised px-2 py-0.5">
          Reset
        </button>
        <button
          type="button"
          className="rounded bg-raised px-2 py-0.5"
          onClick={() => setLocked(!locked)}
        >
          {locked ? 'Unlock' : 'Lock'}
        </button>
        <output className="text-muted">{sent}</output>
      </div>
    </form>
  );
}

export default function SelectDemo() {
  return (
    <div className="grid max-w-sm gap-4">
      <Field label="Data with groups, one option disabled">
        <Drinks />
      </Field>
      <Field label="Items as parts, the chosen one over the trigger">
        <Servers />
      </Field>
      <Field label="Read only">
        <Drinks defaultValue="coffee" readOnly />
      </Field>
      <Field label="10,000 options">
        <Long />
      </Field>
      <Field label="10,000 options with a search">
        <Long search />
      </Field>
      <Field label="In a form">
        <OrderForm />
      </Field>
    </div>
  );
}
