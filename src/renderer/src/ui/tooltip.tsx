import { type ComponentProps, memo, type ReactElement, type ReactNode, useState } from 'react';
import {
  TooltipProvider as SharedProvider,
  TooltipContent as SharedTooltipContent,
  Tooltip,
  type TooltipContentProps,
  TooltipTrigger,
} from '@/components/ui/tooltip';
import { cn } from './cn';

export { Tooltip, TooltipTrigger };

export function TooltipProvider({ delay = 300, ...props }: ComponentProps<typeof SharedProvider>) {
  return <SharedProvider {...props} delay={delay} />;
}

export function TooltipContent({ className, ...props }: TooltipContentProps) {
  return (
    <SharedTooltipContent
      data-dense-type=""
      {...props}
      className={cn(
        'flex max-w-60 flex-col items-start border border-white/10 bg-deep text-left text-foreground shadow-panel *:data-side:hidden',
        className,
      )}
    />
  );
}

interface TipProps {
  /** Without content, there is only the trigger. */
  content: ReactNode;
  /** The trigger. */
  children: ReactElement;
  side?: TooltipContentProps['side'];
  /** Keeps the tooltip open, wherever the pointer is. */
  held?: boolean;
}

export function Tip({ content, children, ...props }: TipProps) {
  if (content === undefined || content === null || content === '') return children;
  return (
    <FilledTip content={content} {...props}>
      {children}
    </FilledTip>
  );
}

function FilledTip({ content, children, side = 'top', held = false }: TipProps) {
  // Left to itself until it is first opened or held: a tooltip that nobody controls costs nothing.
  const [open, setOpen] = useState<boolean>();
  if (held && open === undefined) setOpen(false);
  return (
    <Tooltip open={held || open} onOpenChange={setOpen}>
      <TooltipTrigger
        render={children}
        aria-description={typeof content === 'string' ? content : undefined}
      />
      <TipContent side={side}>{content}</TipContent>
    </Tooltip>
  );
}

/** Live texts change under their tooltip several times a second, while it mostly says the same. */
const TipContent = memo(function TipContent({
  side,
  children,
}: Pick<TooltipContentProps, 'side' | 'children'>) {
  return (
    <TooltipContent side={side} className="whitespace-pre-line">
      {children}
    </TooltipContent>
  );
});
