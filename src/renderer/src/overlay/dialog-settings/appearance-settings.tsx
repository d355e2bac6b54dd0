import { useId } from 'react';
import {
  ACCENT_COLORS,
  OVERLAY_ACCENTS,
  OVERLAY_SIZE,
  OVERLAY_SURFACES,
  type OverlayAccent,
  type OverlaySurface,
  PANEL_BACKGROUND,
  uniformSizes,
} from '@/shared/overlay/overlay-appearance';
import { useMeterDock } from '../../hud/use-hud-appearance';
import { useOverlayAppearance } from '../../hud/use-overlay-appearance';
import { cn } from '../../ui/cn';
import { Group, Help, Row, SwitchRow, TextLink } from '../../ui/dense-controls';
import { Tip } from '../../ui/flat/tooltip';
import { PercentRow, SettledPercentRow } from './percent-rows';

const ACCENT_NAMES: Record<OverlayAccent, string> = {
  indigo: 'Indigo',
  sky: 'Sky',
  teal: 'Teal',
  green: 'Green',
  amber: 'Amber',
  rose: 'Rose',
  violet: 'Violet',
};

export function AppearanceSettings() {
  const { appearance, change } = useOverlayAppearance();
  return (
    <>
      <SizeGroup />
      <Group title="Text">
        <SwitchRow
          name="Bold text"
          help="Heavier text in the meter, toolbar, alerts and windows."
          checked={appearance.boldText}
          onChange={(boldText) => change({ boldText })}
        />
        <SwitchRow
          name="Brighter text"
          help="Gray hint text turns as bright as the main text."
          checked={appearance.brighterText}
          onChange={(brighterText) => change({ brighterText })}
        />
      </Group>
      <Group title="Color">
        <Row name="Accent color">
          <AccentChoice value={appearance.accent} onChange={(accent) => change({ accent })} />
        </Row>
        <Help>Buttons, switches, your own row, and meter bars set to One color.</Help>
      </Group>
      <Group title="Backgrounds">
        <PercentRow
          name="Panels"
          label="Panel background opacity"
          range={PANEL_BACKGROUND}
          value={appearance.panelBackground}
          onChange={(panelBackground) => change({ panelBackground })}
        />
        <Help>
          Alerts, the party panel and the toolbar's open sections. The meter, the toolbar and
          Farming set their own Background on their pages.
        </Help>
      </Group>
      <Group title="Motion">
        <SwitchRow
          name="Reduce motion"
          help="Bars and numbers jump to new values instead of sliding. Your system's reduce-motion setting turns this on too."
          checked={appearance.reduceMotion}
          onChange={(reduceMotion) => change({ reduceMotion })}
        />
      </Group>
    </>
  );
}

function SizeGroup() {
  const { appearance, change } = useOverlayAppearance();
  const { sizes } = appearance;
  const docked = useMeterDock() === 'docked';
  const dockedHelpId = useId();
  const toolbarSliderId = useId();

  const size = (surface: OverlaySurface) => ({
    range: OVERLAY_SIZE,
    value: sizes[surface],
    onChange: (value: number) => change({ sizes: { ...sizes, [surface]: value } }),
  });
  return (
    <Group title="Size">
      <PercentRow
        name="Damage meter"
        label="Damage meter size"
        {...size('meter')}
        disabled={docked}
        describedBy={docked ? dockedHelpId : undefined}
      />
      {docked && (
        <Help id={dockedHelpId}>
          Follows Toolbar size ({sizes.toolbar}%) while docked. Your size returns when it floats.{' '}
          <TextLink onClick={() => document.getElementById(toolbarSliderId)?.focus()}>
            Adjust Toolbar size
          </TextLink>
        </Help>
      )}
      <PercentRow name="Toolbar" label="Toolbar size" id={toolbarSliderId} {...size('toolbar')} />
      <PercentRow name="Alerts" label="Alert size" {...size('alerts')} />
      <Help>A sample alert shows while you drag. Your party's card is as large as alerts.</Help>
      {/* This window would otherwise grow and shrink under the pointer that drags. */}
      <SettledPercentRow name="Windows" label="Window size" {...size('windows')} />
      <Help>This window, Pet hunting and tools. Applies when you let go.</Help>
      <Tip content="Everything back to 100%.">
        <TextLink
          disabled={OVERLAY_SURFACES.every((surface) => sizes[surface] === OVERLAY_SIZE.default)}
          onClick={() => change({ sizes: uniformSizes(OVERLAY_SIZE.default) })}
        >
          Reset sizes
        </TextLink>
      </Tip>
    </Group>
  );
}

interface AccentChoiceProps {
  value: OverlayAccent;
  onChange: (accent: OverlayAccent) => void;
}

export function AccentChoice({ value, onChange }: AccentChoiceProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div role="group" aria-label="Accent color" className="flex gap-2">
      {OVERLAY_ACCENTS.map((accent) => (
        <Tip key={accent} content={ACCENT_NAMES[accent]}>
          <button
            type="button"
            aria-label={ACCENT_NAMES[accent]}
            aria-pressed={accent === value}
            className={cn(
              'size-4 rounded-full outline-offset-2 transition-shadow',
              accent === value && 'ring-2 ring-white ring-offset-2 ring-offset-deep',
            )}
            style={{ background: ACCENT_COLORS[accent] }}
            onClick={() => onChange(accent)}
          />
        </Tip>
      ))}
    </div>
  );
}
