import { type ReactNode, useState } from 'react';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from 'tessel/bindings/dialog';
import { HoverCard, HoverCardContent, HoverCardTrigger } from 'tessel/bindings/hover-card';
import {
  Popover,
  PopoverArrow,
  PopoverContent,
  PopoverTitle,
  PopoverTrigger,
} from 'tessel/bindings/popover';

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
    <Popover>
      <PopoverTrigger className={BUTTON}>{`Open level ${depth}`}</PopoverTrigger>
      <PopoverContent className={PANEL} side="right" align="start">
        <PopoverTitle className="mb-2 font-semibold">{`Level ${depth}`}</PopoverTitle>
        <input aria-label={`Text ${depth}`} className="mb-2 w-full rounded bg-ground px-2 py-1" />
        {depth < 3 && <NestedPopover depth={depth + 1} />}
        <PopoverArrow className={ARROW} />
      </PopoverContent>
    </Popover>
  );
}

function Modal({ depth }: { depth: number }) {
  return (
    <Dialog>
      <DialogTrigger className={BUTTON}>{`Dialog ${depth}`}</DialogTrigger>
      <DialogBackdrop className="fixed inset-0 bg-black/50 transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0" />
      <DialogContent className={`${PANEL} fixed inset-0 m-auto h-fit w-80`}>
        <DialogTitle className="mb-2 font-semibold">{`Dialog ${depth}`}</DialogTitle>
        <div className="flex gap-2">
          {depth < 3 && <Modal depth={depth + 1} />}
          <NestedPopover depth={3} />
          <DialogClose className={BUTTON}>Close</DialogClose>
        </div>
      </DialogContent>
    </Dialog>
  );
}

/** Its popover stays with it, and turns to the other side at the edge. */
function MovingAnchor() {
  const [place, setPlace] = useState(0);
  return (
    <div className="relative h-8 w-full">
      <div className="absolute transition-[left] duration-700" style={{ left: `${place}%` }}>
        <Popover defaultOpen>
          <PopoverTrigger className={BUTTON}>Anchor</PopoverTrigger>
          <PopoverContent className={PANEL} side="right" initialFocus="none">
            <input
              type="range"
              aria-label="Place"
              value={place}
              max={90}
              onChange={(event) => setPlace(event.target.valueAsNumber)}
            />
            <PopoverArrow className={ARROW} />
          </PopoverContent>
        </Popover>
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
        <Popover>
          <PopoverTrigger className={BUTTON} payload="left">
            Left
          </PopoverTrigger>
          <PopoverTrigger className={BUTTON} payload="right">
            Right
          </PopoverTrigger>
          <PopoverContent className={PANEL}>
            {({ payload }) => `Opened from the ${payload}`}
          </PopoverContent>
        </Popover>
      </Row>
      <Row label="Hover card">
        <HoverCard>
          <HoverCardTrigger className="underline" render={<a href="#popups" />}>
            Point here
          </HoverCardTrigger>
          <HoverCardContent className={PANEL}>More about it, after a moment</HoverCardContent>
        </HoverCard>
      </Row>
      <MovingAnchor />
    </div>
  );
}
