import type { ComponentProps } from 'react';
import {
  HoverCardTrigger,
  HoverCard as KitHoverCard,
  HoverCardContent as KitHoverCardContent,
} from 'tessel/bindings/hover-card';
import { cn } from '@/lib/utils';
import { usePopupHost } from './popup-host';
import type { Styled } from './styled';

export { HoverCardTrigger };

export function HoverCard({ container, ...props }: ComponentProps<typeof KitHoverCard>) {
  const host = usePopupHost();
  return <KitHoverCard {...props} container={container ?? host} />;
}

export type HoverCardContentProps = Styled<ComponentProps<typeof KitHoverCardContent>>;

export function HoverCardContent({ className, ...props }: HoverCardContentProps) {
  return (
    <KitHoverCardContent
      side="bottom"
      sideOffset={4}
      align="center"
      alignOffset={4}
      {...props}
      className={cn(
        'w-64 origin-(--transform-origin) rounded-lg bg-popover p-2.5 text-popover-foreground text-sm shadow-md ring-1 ring-foreground/10',
        'transition-[opacity,scale] duration-150 ease-out motion-reduce:transition-none',
        'data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0',
        className,
      )}
    />
  );
}
