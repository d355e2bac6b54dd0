import { type ComponentProps, createContext, type ReactNode, useContext, useMemo } from 'react';
import {
  Tooltip as KitTooltip,
  TooltipContent as KitTooltipContent,
  TooltipArrow,
  TooltipTrigger,
} from 'tessel/bindings/tooltip';
import { cn } from '@/lib/utils';
import { usePopupHost } from './popup-host';
import type { Styled } from './styled';

export { TooltipTrigger };

/** How long to wait before opening and closing, in ms. */
type Timing = Pick<ComponentProps<typeof KitTooltip>, 'delay' | 'closeDelay'>;

const TimingContext = createContext<Timing>({});

export function TooltipProvider({
  delay = 0,
  closeDelay,
  children,
}: Timing & { children?: ReactNode }) {
  const timing = useMemo(() => ({ delay, closeDelay }), [delay, closeDelay]);
  return <TimingContext value={timing}>{children}</TimingContext>;
}

export function Tooltip({ delay, closeDelay, ...props }: ComponentProps<typeof KitTooltip>) {
  const timing = useContext(TimingContext);
  return (
    <KitTooltip
      {...props}
      delay={delay ?? timing.delay}
      closeDelay={closeDelay ?? timing.closeDelay}
    />
  );
}

/** Starts a little nearer to the trigger. */
const SLIDE =
  'data-starting-style:data-[side=top]:translate-y-1 data-starting-style:data-[side=bottom]:-translate-y-1 ' +
  'data-starting-style:data-[side=left]:translate-x-1 data-starting-style:data-[side=right]:-translate-x-1';

const ARROW =
  'size-2 rotate-45 rounded-[1px] bg-foreground ' +
  'data-[side=top]:-bottom-1 data-[side=bottom]:-top-1 data-[side=left]:-right-1 data-[side=right]:-left-1';

export type TooltipContentProps = Styled<ComponentProps<typeof KitTooltipContent>> & {
  children?: ReactNode;
};

export function TooltipContent({ container, className, children, ...props }: TooltipContentProps) {
  const host = usePopupHost();
  return (
    <KitTooltipContent
      side="top"
      sideOffset={4}
      align="center"
      alignOffset={0}
      {...props}
      container={container ?? host}
      className={cn(
        'w-fit max-w-80 origin-(--transform-origin) rounded-md bg-foreground px-2.5 py-1.5 text-background text-xs',
        'transition-[opacity,scale,translate] data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0',
        SLIDE,
        className,
      )}
    >
      {children}
      <TooltipArrow className={ARROW} />
    </KitTooltipContent>
  );
}
