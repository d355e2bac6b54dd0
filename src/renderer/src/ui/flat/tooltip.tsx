import {
  type ComponentProps,
  type Context,
  createContext,
  memo,
  type ReactElement,
  type ReactNode,
  use,
  useState,
} from 'react';
import { renderElement } from 'tessel/bindings/render-element';
import { cn } from '../cn';
import {
  TooltipProvider as SharedProvider,
  TooltipContent as SharedTooltipContent,
  Tooltip,
  type TooltipContentProps,
  TooltipTrigger,
} from '../raised/tooltip';

export { Tooltip, TooltipTrigger };

export function TooltipProvider({ delay = 300, ...props }: ComponentProps<typeof SharedProvider>) {
  return <SharedProvider {...props} delay={delay} />;
}

/** There is nothing to press in it, and what it covers can still be pointed at. */
export function TooltipContent({ className, ...props }: TooltipContentProps) {
  return (
    <SharedTooltipContent
      data-dense-type=""
      {...props}
      className={cn(
        'pointer-events-none flex max-w-60 flex-col items-start border border-white/10 bg-deep text-left text-foreground shadow-panel *:data-side:hidden',
        className,
      )}
    />
  );
}

/** Leaves tips to the system, where a window has no room for them or something lies over it. */
export const SystemTips = createContext(false);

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

interface TipParts {
  content: ReactNode;
  trigger: ReactElement;
}

const TipContext = createContext<TipParts | null>(null);

/** Live texts change under their tooltip several times a second: only the trigger follows them. */
function FilledTip({ content, children, side = 'top', held = false }: TipProps) {
  const bySystem = use(SystemTips);
  return (
    <TipContext value={{ content, trigger: children }}>
      <TipFrame side={side} held={held} bySystem={bySystem} />
    </TipContext>
  );
}

interface TipFrameProps extends Pick<TipProps, 'side' | 'held'> {
  bySystem: boolean;
}

const TipFrame = memo(function TipFrame({ side, held, bySystem }: TipFrameProps) {
  // Left to itself until it is first opened or held: a tooltip that nobody controls costs nothing.
  const [open, setOpen] = useState<boolean>();
  if (held && open === undefined) setOpen(false);
  const shown = bySystem ? false : held || open;
  return (
    <Tooltip open={shown} onOpenChange={setOpen}>
      <TooltipTrigger render={<TipTrigger bySystem={bySystem} />} />
      <TooltipContent side={side} className="whitespace-pre-line">
        <WhileOpen context={TipContext} open={shown}>
          {({ content }) => content}
        </WhileOpen>
      </TooltipContent>
    </Tooltip>
  );
});

/** Stands for the trigger, and is given what makes it one. */
function TipTrigger({ bySystem, ...props }: { bySystem: boolean }) {
  const { content, trigger } = use(TipContext)!;
  const description = typeof content === 'string' ? content : undefined;
  const texts = { 'aria-description': description, ...(bySystem && { title: description }) };
  return renderElement('button', { ...texts, ...props }, trigger);
}

interface WhileOpenProps<Value> {
  context: Context<Value | null>;
  open: boolean | undefined;
  children: (value: Value) => ReactNode;
}

/** Follows a context only while it can be seen, and else keeps what it last showed. */
export function WhileOpen<Value>({ context, open, children }: WhileOpenProps<Value>) {
  // The first value gives the tooltip its size, by which it is placed before it counts as open.
  const [last, setLast] = useState<{ value: Value | null }>();
  const value = open || !last ? use(context) : last.value;
  if (!last || value !== last.value) setLast({ value });
  return value && children(value);
}
