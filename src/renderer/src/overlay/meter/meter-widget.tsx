import type { OverlayViewport } from '@/shared/overlay/overlay';
import { type Size, storedPosition } from '../../hud/hud-geometry';
import {
  type HudAppearance,
  METER_APPEARANCE_KEY,
  useHudAppearance,
} from '../../hud/use-hud-appearance';
import { useHudPlacement } from '../../hud/use-hud-placement';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { type LinkingNotice, MeterSection } from './meter-section';
import { MeterShell } from './meter-shell';
import { type DamageMeterState, useDamageMeter } from './use-damage-meter';

const DEFAULT_RIGHT_INSET = 16;
const DEFAULT_TOP = 40;

const meterPosition = storedPosition('bv-overlay:damage-meter-position');

const defaultMeterPoint = (display: OverlayViewport, { width }: Size) => ({
  x: display.width - width - DEFAULT_RIGHT_INSET,
  y: DEFAULT_TOP,
});

interface MeterWidgetProps {
  meterDock: HudAppearance['meterDock'];
  linkingNotice?: LinkingNotice;
}

/** The meter's own window, which is empty while the toolbar shows the meter. */
export function MeterWidget({ meterDock, linkingNotice }: MeterWidgetProps) {
  const floating = meterDock === 'floating';
  const damageMeter = useDamageMeter(floating);
  if (!floating || !damageMeter.shown || damageMeter.autoHide.hidden) return null;
  return <FloatingMeter damageMeter={damageMeter} linkingNotice={linkingNotice} />;
}

interface FloatingMeterProps {
  damageMeter: DamageMeterState;
  linkingNotice?: LinkingNotice;
}

export function FloatingMeter({ damageMeter, linkingNotice }: FloatingMeterProps) {
  const { appearance, changeAppearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const { positionLocked } = useMeterPreferences().preferences;
  const placement = useHudPlacement({
    widget: 'meter',
    position: meterPosition,
    visible: true,
    defaultPoint: defaultMeterPoint,
    positionLocked,
  });
  return (
    <MeterShell
      label="AION 2 damage meter"
      resizeLabel="Resize meter width"
      placement={placement}
      width={appearance.width}
      onResize={(width) => changeAppearance({ width })}
      positionLocked={positionLocked}
      autoHide={damageMeter.autoHide}
    >
      <MeterSection
        damageMeter={damageMeter}
        dock="floating"
        onMoveKey={placement.nudge}
        linkingNotice={linkingNotice}
      />
    </MeterShell>
  );
}
