/*
 * Dresses the kit's accordion in the app's look and passes the remaining props through to it.
 * Opening and closing stay with the kit; the styles here read its state from attributes such as
 * `aria-expanded` and `data-open`. The parts nest as item, trigger and content within one
 * accordion.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import type { ComponentProps } from 'react';
import {
  AccordionHeader,
  AccordionPanel,
  Accordion as KitAccordion,
  AccordionItem as KitAccordionItem,
  AccordionTrigger as KitAccordionTrigger,
} from 'tessel/bindings/accordion';
import { cn } from '@/lib/utils';
import { namedSlot } from './named-slot';
import type { Styled } from './styled';

export function Accordion({ className, ...props }: Styled<ComponentProps<typeof KitAccordion>>) {
  return <KitAccordion {...props} className={cn('flex w-full flex-col', className)} />;
}

export function AccordionItem({
  className,
  ...props
}: Styled<ComponentProps<typeof KitAccordionItem>>) {
  return <KitAccordionItem {...props} className={cn('not-last:border-b', className)} />;
}

/**
 * Shared by both chevrons, so that swapping one for the other moves nothing.
 */
const CHEVRON = 'pointer-events-none ms-auto mt-0.5 size-4 shrink-0 text-muted-foreground';

/**
 * `children` is typed as a plain button's, because the trigger places it in front of its own
 * icons.
 */
export function AccordionTrigger({
  className,
  children,
  ...props
}: Omit<Styled<ComponentProps<typeof KitAccordionTrigger>>, 'children'> &
  ComponentProps<'button'>) {
  // Both chevrons are always rendered and `aria-expanded` on the trigger hides one of them, so no
  // state is needed here. The margin of -6 px is made up for by 5 px of padding and 1 px of
  // border: the text stays in line with what surrounds it while the focus ring gets some room.
  return (
    <AccordionHeader className="flex">
      <KitAccordionTrigger
        {...props}
        className={cn(
          'group/trigger -mx-1.5 flex flex-1 items-start justify-between gap-2 rounded-lg border border-transparent px-[5px] py-2.5 text-start font-medium text-sm outline-hidden transition-[border-color,box-shadow] hover:underline motion-reduce:transition-none',
          'focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/50',
          'aria-disabled:pointer-events-none aria-disabled:opacity-50',
          className,
        )}
      >
        {children}
        <ChevronDown
          data-slot="accordion-trigger-icon"
          className={cn(CHEVRON, 'group-aria-expanded/trigger:hidden')}
        />
        <ChevronUp
          data-slot="accordion-trigger-icon"
          className={cn(CHEVRON, 'hidden group-aria-expanded/trigger:block')}
        />
      </KitAccordionTrigger>
    </AccordionHeader>
  );
}

/**
 * `className` goes to the inner element, the other props to the panel around it.
 */
export function AccordionContent({
  animate = true,
  className,
  children,
  render,
  ...props
}: Omit<Styled<ComponentProps<typeof AccordionPanel>>, 'children'> &
  Pick<ComponentProps<'div'>, 'children'> & { animate?: boolean }) {
  // The padding sits inside the clipped panel, not on it, so it can't keep the panel from closing
  // to nothing. Without `animate`, both the animations and the inner height taken from the panel's
  // variable are left out.
  return (
    <AccordionPanel
      {...props}
      className={cn(
        'overflow-hidden text-sm',
        animate &&
          'data-closed:animate-accordion-up data-open:animate-accordion-down motion-reduce:animate-none',
      )}
      render={namedSlot('div', 'accordion-content', render)}
    >
      <div
        className={cn(
          'pb-2.5 [&_a:hover]:text-foreground [&_a]:underline [&_a]:underline-offset-3 [&_p:not(:last-child)]:mb-4',
          animate && 'h-(--accordion-panel-height)',
          className,
        )}
      >
        {children}
      </div>
    </AccordionPanel>
  );
}
