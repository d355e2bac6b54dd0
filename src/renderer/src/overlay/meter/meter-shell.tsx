import type { ReactNode } from 'react';
import { autoHideFade } from '../../hud/auto-hide';
import { meterShellStyle } from '../../hud/meter-shell-style';
import { METER_APPEARANCE_KEY, useHudAppearance } from '../../hud/use-hud-appearance';
import type { useHudPlacement } from '../../hud/use-hud-placement';
import { HOVER_GROUP } from '../../hud/widget-options';
import { cn } from '../../ui/cn';
import type { DamageMeterState } from './use-damage-meter';
import { WidthHandle } from './width-handle';

interface MeterShellProps {
  /** The accessible name. */
  label: string;
  resizeLabel: string;
  placement: ReturnType<typeof useHudPlacement>;
  width: number;
  onResize: (width: number) => void;
  positionLocked: boolean;
  autoHide: DamageMeterState['autoHide'];
  children: ReactNode;
}

/** The window of a meter over the game; all of them look as the damage meter does. */
export function MeterShell(props: MeterShellProps) {
  const { placement, width, positionLocked, autoHide } = props;
  const { appearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const fade = autoHideFade(autoHide);

  function resize(next: number) {
    placement.stay();
    props.onResize(next);
  }

  return (
    <section
      ref={placement.ref}
      {...placement.dragHandlers}
      aria-label={props.label}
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
      <div
        {...{ [HOVER_GROUP]: 'meter' }}
        ref={autoHide.hoverGroup}
        className="relative flex min-h-0 flex-col"
      >
        {props.children}
        <WidthHandle
          label={props.resizeLabel}
          width={width}
          scale={placement.scale}
          onResize={resize}
        />
      </div>
    </section>
  );
}
