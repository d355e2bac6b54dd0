import { type ReactNode, useState } from 'react';
import { Dialog, HoverCard, Popover } from '../../support/popups';

export const title = 'Popups';

const BUTTON = 'rounded bg-raised px-2 py-1 hover:bg-line aria-expanded:bg-line';
const PANEL =
  'w-56 rounded-lg border border-line bg-surface p-3 shadow-xl transition-[opacity,scale] ' +
  'origin-(--transform-origin) data-starting-style:scale-95 data-starting-style:opacity-0 ' +
  'data-ending-style:scale-95 data-ending-style:opacity-0';
const ARROW =
  'size-2 rotate-45 bg-line data-[side=bottom]:-top-1 data-[side=left]:-right-1 ' +
  'data-[side=right]:-left-1 data-[side=top]:-bottom-1';

function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section className="flex flex-wrap items-center gap-2">
      <h2 className="w-40 text-muted">{label}</h2>
      {children}
    </section>
  );
}

function NestedPopover({ depth }: { depth: number }) {
  return (
    <Popover.Root>
      <Popover.Trigger className={BUTTON}>{`Open level ${depth}`}</Popover.Trigger>
      <Popover.Content className={PANEL} side="right" align="start">
        <Popover.Title className="mb-2 font-semibold">{`Level ${depth}`}</Popover.Title>
        <input aria-label={`Text ${depth}`} className="mb-2 w-full rounded bg-ground px-2 py-1" />
        {depth < 3 && <NestedPopover depth={depth + 1} />}
        <Popover.Arrow className={ARROW} />
      </Popover.Content>
    </Popover.Root>
  );
}

function Modal({ depth }: { depth: number }) {
  return (
    <Dialog.Root>
      <Dialog.Trigger className={BUTTON}>{`Dialog ${depth}`}</Dialog.Trigger>
      <Dialog.Backdrop className="fixed inset-0 bg-black/50 transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0" />
      <Dialog.Content className={`${PANEL} fixed inset-0 m-auto h-fit w-80`}>
        <Dialog.Title className="mb-2 font-semibold">{`Dialog ${depth}`}</Dialog.Title>
        <div className="flex gap-2">
          {depth < 3 && <Modal depth={depth + 1} />}
          <NestedPopover depth={3} />
          <Dialog.Close className={BUTTON}>Close</Dialog.Close>
        </div>
      </Dialog.Content>
    </Dialog.Root>
  );
}

/** Its popover stays with it, and turns to the other side at the edge. */
function MovingAnchor() {
  const [place, setPlace] = useState(0);
  return (
    <div className="relative h-8 w-full">
      <div className="absolute transition-[left] duration-700" style={{ left: `${place}%` }}>
        <Popover.Root defaultOpen>
          <Popover.Trigger className={BUTTON}>Anchor</Popover.Trigger>
          <Popover.Content className={PANEL} side="right" initialFocus="none">
            <input
              type="range"
              aria-label="Place"
              value={place}
              max={90}
              onChange={(event) => setPlace(event.target.valueAsNumber)}
            />
            <Popover.Arrow className={ARROW} />
          </Popover.Content>
        </Popover.Root>
      </div>
    </div>
  );
}

export default function PopupsDemo() {
  return (
    <div className="grid gap-4">
      <Row label="Nested popovers">
        <NestedPopover depth={1} />
      </Row>
      <Row label="Modal dialogs">
        <Modal depth={1} />
      </Row>
      <Row label="One popover, two triggers">
        <Popover.Root>
          <Popover.Trigger className={BUTTON} payload="left">
            Left
          </Popover.Trigger>
          <Popover.Trigger className={BUTTON} payload="right">
            Right
          </Popover.Trigger>
          <Popover.Content className={PANEL}>
            {({ payload }) => `Opened from the ${payload}`}
          </Popover.Content>
        </Popover.Root>
      </Row>
      <Row label="Hover card">
        <HoverCard.Root>
          <HoverCard.Trigger className="underline" render={<a href="#popups" />}>
            Point here
          </HoverCard.Trigger>
          <HoverCard.Content className={PANEL}>More about it, after a moment</HoverCard.Content>
        </HoverCard.Root>
      </Row>
      <MovingAnchor />
    </div>
  );
}
