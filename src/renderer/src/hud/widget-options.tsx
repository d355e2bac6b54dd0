import { type ComponentProps, useRef } from 'react';
import { cn } from '../ui/cn';
import { followSize } from '../ui/hooks/follow-size';
import { useMountEffect } from '../ui/hooks/use-mount-effect';

/** Marks what the pointer hovers as one; its controls show while it does. */
export const HOVER_GROUP = 'data-hover-group';

/** For something that takes no room until its hover group is hovered. */
export const SHOWN_ON_HOVER = 'hidden group-hovered:flex';

export const REVEAL_TRANSITION =
  'transition-[width,opacity] duration-160 ease-out motion-reduce:transition-none';

const REVEALED = {
  widget: 'group-hovered:w-(--reveal-width) group-hovered:opacity-100',
  meter: 'meter-hovered:w-(--reveal-width) meter-hovered:opacity-100',
};

interface HoverChromeProps extends ComponentProps<'div'> {
  /** The hover group that reveals it: any around it, or the meter's own. */
  reveal: keyof typeof REVEALED;
}

/** Controls that slide out while the pointer or the keyboard is at their hover group. */
export function HoverChrome({ reveal, className, children, ...attributes }: HoverChromeProps) {
  const chrome = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);

  // A width can only be animated towards a length.
  useMountEffect(() => {
    const controls = row.current!;
    const tell = () => {
      const width = Math.ceil(controls.offsetWidth);
      chrome.current?.style.setProperty('--reveal-width', `${width}px`);
    };
    return followSize(controls, tell, 'border-box');
  });

  return (
    <div
      {...attributes}
      ref={chrome}
      data-hud-chrome=""
      className={cn(
        'w-0 shrink-0 overflow-hidden opacity-0',
        REVEAL_TRANSITION,
        REVEALED[reveal],
        className,
      )}
    >
      <div ref={row} className="flex w-max items-center">
        {children}
      </div>
    </div>
  );
}
