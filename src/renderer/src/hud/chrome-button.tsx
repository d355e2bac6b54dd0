import type { ComponentProps } from 'react';
import { cn } from '../ui/cn';
import { Tip } from '../ui/flat/tooltip';
import { CHROME_BUTTON } from './use-overlay-appearance';

interface ChromeButtonProps extends ComponentProps<'button'> {
  label: string;
  tip?: string;
  side?: ComponentProps<typeof Tip>['side'];
}

/** An icon on the frame of something over the game. */
export function ChromeButton({
  label,
  tip = label,
  side,
  className = 'text-muted',
  ...props
}: ChromeButtonProps) {
  return (
    <Tip content={tip} side={side}>
      <button
        type="button"
        aria-label={label}
        {...props}
        className={cn(CHROME_BUTTON, '[&>svg]:size-3.5', className)}
      />
    </Tip>
  );
}
