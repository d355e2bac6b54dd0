import type { ReactNode } from 'react';
import { Combobox, ComboboxContent, ComboboxInput, ComboboxList } from 'tessel/bindings/combobox';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogTitle,
  DialogTrigger,
} from 'tessel/bindings/dialog';
import { Select, SelectContent, SelectTrigger } from 'tessel/bindings/select';

export const title = 'Sheet';

const BUTTON = 'rounded bg-raised px-2 py-1 hover:bg-line';

/** Its lower end stays hidden while a spring swings beyond the sheet's place. */
const SHEET =
  'relative mx-auto w-full max-w-xl rounded-t-2xl border border-line bg-surface px-4 pt-6 pb-4 ' +
  'before:absolute before:inset-x-0 before:top-2 before:mx-auto before:h-1 before:w-10 ' +
  'before:rounded-full before:bg-line after:absolute after:inset-x-0 after:top-full after:h-30 ' +
  'after:bg-surface';

const LIST =
  `${SHEET} h-[90dvh] overflow-auto **:data-highlighted:bg-line **:[[role=option]]:rounded ` +
  '**:[[role=option]]:px-2 **:[[role=option]]:py-2 **:aria-selected:text-white';

const WEAPONS = ['Bow', 'Dagger', 'Greatsword', 'Mace', 'Orb', 'Spellbook', 'Staff', 'Sword'];
const ITEMS = Array.from({ length: 40 }, (_, at) => `${WEAPONS[at % 8]} ${at + 1}`);

function Sheet({
  label,
  children,
  ...props
}: { label: string; children?: ReactNode } & Parameters<typeof Dialog>[0]) {
  return (
    <Dialog presentation="sheet" {...props}>
      <DialogTrigger className={BUTTON}>{label}</DialogTrigger>
      <DialogContent className={SHEET}>
        <DialogTitle className="font-semibold">{label}</DialogTitle>
        <DialogDescription className="mb-3 text-muted">
          Pull it down, or press beside it.
        </DialogDescription>
        {children}
        <DialogClose className={BUTTON}>Close</DialogClose>
      </DialogContent>
    </Dialog>
  );
}

export default function SheetDemo() {
  return (
    <div className="flex flex-wrap items-center gap-2">
      <Sheet label="Plain" />
      <Sheet label="That stays" dismissible={false} />
      <Sheet label="With much to read">
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard */}
        <section aria-label="Items" tabIndex={0} className="my-3 max-h-60 overflow-auto">
          {ITEMS.map((item) => (
            <p key={item}>{item}</p>
          ))}
        </section>
      </Sheet>
      <Sheet label="On one another">
        <div className="mb-3">
          <Sheet label="Second" />
        </div>
      </Sheet>
      <Select items={ITEMS} presentation="sheet" placeholder="List">
        <SelectTrigger aria-label="Item of a list" className={BUTTON} />
        <SelectContent className={LIST} />
      </Select>
      <Combobox items={ITEMS} presentation="sheet">
        <ComboboxInput
          aria-label="Item to search for"
          placeholder="Search"
          className="rounded bg-raised px-2 py-1"
        />
        <ComboboxContent className={LIST}>
          <ComboboxList className="mt-2" />
        </ComboboxContent>
      </Combobox>
    </div>
  );
}
