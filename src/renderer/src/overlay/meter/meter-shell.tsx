import type { ReactNode } from 'react';
import { type AutoHideView, autoHideFade } from '../../hud/auto-hide';
import { meterShellStyle } from '../../hud/meter-shell-style';
import { METER_APPEARANCE_KEY, useHudAppearance } from '../../hud/use-hud-appearance';
import type { useHudPlacement } from '../../hud/use-hud-placement';
import { cn } from '../../ui/cn';

interface MeterShellProps {
  /** The accessible name. */
  label: string;
  placement: ReturnType<typeof useHudPlacement>;
  width: number;
  positionLocked: boolean;
  autoHide: AutoHideView;
  children: ReactNode;
}

/** The window of a meter over the game; all of them look as the damage meter does. */
export function MeterShell(props: MeterShellProps) {
  const { label, placement, width, positionLocked, autoHide, children } = props;
  const { appearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const fade = autoHideFade(autoHide);
  return (
    <section
      ref={placement.ref}
      {...placement.dragHandlers}
      aria-label={label}
      data-hud-surface=""
      className={cn(
        'bv-meter-shell fixed top-0 left-0 flex flex-col overflow-hidden text-foreground',
        !positionLocked && 'cursor-grab active:cursor-grabbing',
        fade.className,
      )}
      style={{
        zoom: placement.scale,
        width,
        maxWidth: placement.maxSize.width,
        maxHeight: placement.maxSize.height,
        ...meterShellStyle(appearance, placement.edges),
        ...fade.style,
      }}
    >
      {children}
    </section>
  );
}
