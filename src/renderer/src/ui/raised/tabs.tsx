import { type ComponentProps, createContext, useContext } from 'react';
import { Tabs as KitTabs, TabsList as KitTabsList, TabsPanel, TabsTab } from 'tessel/bindings/tabs';
import { cn } from '@/lib/utils';
import { namedSlot } from './named-slot';
import { segmentedTabsListClassName, segmentedTabsTriggerClassName } from './segmented-tabs-style';
import type { Styled } from './styled';

const LISTS = {
  default: 'rounded-lg bg-muted p-[3px] data-[orientation=horizontal]:h-8',
  line: 'gap-1 data-[orientation=horizontal]:h-8',
  segmented: segmentedTabsListClassName,
};

const SHARED_WIDTH = 'h-[calc(100%-1px)] flex-1 px-1.5 py-0.5';

const TRIGGERS = {
  default: [
    SHARED_WIDTH,
    'data-selected:rounded-md data-selected:border-input data-selected:bg-input/30 data-selected:shadow-sm',
  ],
  line: [
    SHARED_WIDTH,
    'after:absolute after:bg-foreground after:opacity-0 after:transition-opacity data-selected:after:opacity-100 motion-reduce:after:transition-none',
    'data-[orientation=horizontal]:after:inset-x-0 data-[orientation=horizontal]:after:-bottom-[5px] data-[orientation=horizontal]:after:h-0.5',
    'data-[orientation=vertical]:after:inset-y-0 data-[orientation=vertical]:after:-right-1 data-[orientation=vertical]:after:w-0.5',
  ],
  segmented: segmentedTabsTriggerClassName,
};

type Variant = keyof typeof LISTS;

const VariantContext = createContext<Variant>('default');

export function Tabs({
  activation = 'manual',
  onValueChange,
  className,
  ...props
}: Styled<ComponentProps<typeof KitTabs>>) {
  return (
    <KitTabs
      {...props}
      activation={activation}
      onValueChange={
        onValueChange &&
        ((value, details) => {
          if (value !== null) onValueChange(value, details);
        })
      }
      className={cn('flex gap-2 data-[orientation=horizontal]:flex-col', className)}
    />
  );
}

export function TabsList({
  variant = 'default',
  className,
  ...props
}: Styled<ComponentProps<typeof KitTabsList>> & { variant?: Variant }) {
  return (
    <VariantContext value={variant}>
      <KitTabsList
        {...props}
        data-variant={variant}
        className={cn(
          'inline-flex w-fit items-center justify-center text-muted-foreground data-[orientation=vertical]:h-fit data-[orientation=vertical]:flex-col',
          LISTS[variant],
          className,
        )}
      />
    </VariantContext>
  );
}

export function TabsTrigger({
  className,
  render,
  ...props
}: Styled<ComponentProps<typeof TabsTab>>) {
  const variant = useContext(VariantContext);
  return (
    <TabsTab
      {...props}
      className={cn(
        'relative inline-flex items-center justify-center gap-1.5 whitespace-nowrap border border-transparent font-medium text-muted-foreground text-sm outline-hidden',
        'transition-colors duration-150 ease-out hover:text-foreground data-selected:text-foreground motion-reduce:transition-none',
        'focus-visible:z-1 focus-visible:rounded-md focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/50',
        'data-[orientation=vertical]:w-full data-[orientation=vertical]:justify-start',
        'aria-disabled:pointer-events-none aria-disabled:opacity-50',
        "[&_svg:not([class*='size-'])]:size-4 [&_svg]:pointer-events-none [&_svg]:shrink-0",
        TRIGGERS[variant],
        className,
      )}
      render={namedSlot('button', 'tabs-trigger', render)}
    />
  );
}

export function TabsContent({
  className,
  render,
  ...props
}: Styled<ComponentProps<typeof TabsPanel>>) {
  return (
    <TabsPanel
      {...props}
      className={cn('min-w-0 flex-1 text-sm outline-hidden', className)}
      render={namedSlot('div', 'tabs-content', render)}
    />
  );
}
