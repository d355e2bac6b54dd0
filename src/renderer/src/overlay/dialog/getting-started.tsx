import { Bell, CalendarRange, ChevronDown, Clock, Gauge, History, Settings, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type {
  OverlayDialogDestination,
  OverlaySettingsCategory,
} from '@/shared/overlay/overlay-dialog';
import { shortcutLabels } from '@/shared/overlay/overlay-hotkey';
import {
  COMBAT_ACTION_PRIMARY,
  COMBAT_ACTION_QUIET,
} from '../../aion2/history/combat-workspace-parts';
import { useAion2MeterSummary } from '../../aion2/meter/frames/use-aion2-meter';
import { useBossFightPublishing } from '../../aion2/meter/use-boss-fight-publishing';
import { TRACKING_OFF } from '../../aion2/setup/meter-readiness';
import { useGameFeatures, useOverlayStatus } from '../../hud/overlay-state';
import { BrandMark } from '../../ui/brand-mark';
import { cn } from '../../ui/cn';
import { Group } from '../../ui/dense-controls';
import { HotkeyKeys } from '../../ui/hotkey-keys';
import { useMeterToggle } from '../meter/use-meter-toggle';
import { DIALOG_NAVIGATION_ITEMS } from './dialog-navigation';

interface GettingStartedProps {
  categories: readonly OverlaySettingsCategory[];
  setupAttention: boolean;
  onOpen: (destination: OverlayDialogDestination) => void;
}

export function GettingStarted({ categories, setupAttention, onOpen }: GettingStartedProps) {
  const status = useOverlayStatus();
  const { eventTimers } = useGameFeatures();
  const publishing = useBossFightPublishing();
  const panelKeys = shortcutLabels('hotkey', status, window.bvOverlay.platform);
  const meterKeys = shortcutLabels('meterHotkey', status, window.bvOverlay.platform);
  const meterListed = categories.includes('meter');
  const openCategory = (category: OverlaySettingsCategory) => onOpen({ tab: 'settings', category });

  return (
    <div
      data-dense-type=""
      className="relative min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]"
    >
      <div className="mx-auto flex max-w-160 flex-col gap-5 p-4">
        <header className="flex flex-col gap-1">
          <h2 className="font-semibold text-xl">Getting started</h2>
          <p className="text-muted text-sm">
            This is the Brevane overlay: the toolbar, the damage meter and this window all draw over
            the game. The desktop app keeps your guild's activities and loot, and has to stay
            running for the overlay to show.
          </p>
        </header>
        {meterListed && (
          <Group title="Damage meter">
            <DamageMeterStatus
              setupAttention={setupAttention}
              hasShortcut={meterKeys.length > 0}
              onOpenSetup={() => openCategory('setup')}
            />
            <p className="text-muted text-xs">
              It counts your damage and your party's while you fight, and saves each fight to this
              PC.{' '}
              {publishing.checked
                ? `${publishing.detail}.`
                : 'Nothing is uploaded unless you back a fight up.'}
            </p>
          </Group>
        )}
        <Group title="Shortcuts">
          <dl className="flex flex-col gap-1 text-sm">
            {meterListed && <Shortcut name="Show or hide the meter" keys={meterKeys} />}
            <Shortcut name="Open the panel, and bring back a hidden toolbar" keys={panelKeys} />
          </dl>
          <button
            type="button"
            className={cn(COMBAT_ACTION_QUIET, 'self-start')}
            onClick={() => openCategory('shortcuts')}
          >
            Change shortcuts
          </button>
        </Group>
        <Group title="Toolbar buttons">
          <p className="text-muted text-xs">
            The toolbar sits at the top of the screen. From left to right:
          </p>
          <ul className="flex flex-col gap-2.5">
            <ToolbarPart icon={<BrandMark className="size-4" />} name="Brevane mark">
              Click it to fold the toolbar into the mark, and again to open it. Drag any empty part
              of the toolbar to move it.
            </ToolbarPart>
            {eventTimers && (
              <ToolbarPart icon={<Clock />} name="Event timers">
                Countdowns to AION 2 events. Click one for its full schedule. An alert comes ten
                minutes before a boss; choose the events, timing and sound under Timers.
              </ToolbarPart>
            )}
            <ToolbarPart icon={<Bell />} name="Notifications">
              Your Brevane notifications. A dot means something is unread.
            </ToolbarPart>
            <ToolbarPart icon={<CalendarRange />} name="Activities">
              Guild activities waiting for your answer. Sign up, answer maybe or decline without
              leaving the game.
            </ToolbarPart>
            {meterListed && (
              <>
                <ToolbarPart icon={<Gauge />} name="Damage meter" keys={meterKeys}>
                  Shows or hides the damage meter.
                </ToolbarPart>
                <ToolbarPart icon={<History />} name="Fights">
                  Opens this window on your fight history.
                </ToolbarPart>
              </>
            )}
            <ToolbarPart icon={<ChevronDown />} name="Panel" keys={panelKeys}>
              Opens the panel under the toolbar, with your activities and notifications.
            </ToolbarPart>
            <ToolbarPart icon={<Settings />} name="Settings">
              Appears when you point at the toolbar. Opens this window on the toolbar's settings.
            </ToolbarPart>
            <ToolbarPart icon={<X />} name="Hide">
              Appears when you point at the toolbar. Hides it until you press the panel shortcut.
            </ToolbarPart>
          </ul>
        </Group>
        <Group title="Settings">
          <p className="text-muted text-xs">
            Every overlay setting is in this window's sidebar. Changes apply at once.
          </p>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-1">
            {categories.map((category) => (
              <CategoryButton key={category} category={category} onOpen={openCategory} />
            ))}
          </div>
        </Group>
        <p className="text-faint text-xs">This page stays under Getting started in the sidebar.</p>
      </div>
    </div>
  );
}

function Shortcut({ name, keys }: { name: string; keys: readonly string[] }) {
  if (keys.length === 0) return null;
  return (
    <div className="flex items-center justify-between gap-3">
      <dt>{name}</dt>
      <dd className="shrink-0">
        <HotkeyKeys keys={keys} />
      </dd>
    </div>
  );
}

interface ToolbarPartProps {
  icon: ReactNode;
  name: string;
  keys?: readonly string[];
  children: ReactNode;
}

function ToolbarPart({ icon, name, keys, children }: ToolbarPartProps) {
  return (
    <li className="flex gap-2.5">
      <span
        aria-hidden
        className="flex size-7 shrink-0 items-center justify-center rounded-md bg-white/8 [&_svg]:size-4"
      >
        {icon}
      </span>
      <div className="flex min-w-0 flex-col">
        <span className="flex flex-wrap items-center gap-2 font-semibold text-sm">
          {name}
          {keys && <HotkeyKeys keys={keys} />}
        </span>
        <span className="text-muted text-xs">{children}</span>
      </div>
    </li>
  );
}

interface CategoryButtonProps {
  category: OverlaySettingsCategory;
  onOpen: (category: OverlaySettingsCategory) => void;
}

function CategoryButton({ category, onOpen }: CategoryButtonProps) {
  const { icon: Icon, label, description } = DIALOG_NAVIGATION_ITEMS[category];
  return (
    <button
      type="button"
      className="flex items-start gap-2.5 rounded-md p-2 text-left transition-colors hover:bg-white/8"
      onClick={() => onOpen(category)}
    >
      <Icon aria-hidden className="size-4 shrink-0 text-muted" />
      <span className="flex min-w-0 flex-col">
        <span className="font-semibold text-sm">{label}</span>
        <span className="text-muted text-xs">{description}</span>
      </span>
    </button>
  );
}

interface DamageMeterStatusProps {
  setupAttention: boolean;
  hasShortcut: boolean;
  onOpenSetup: () => void;
}

function DamageMeterStatus({ setupAttention, hasShortcut, onOpenSetup }: DamageMeterStatusProps) {
  const { enabled, available } = useAion2MeterSummary(window.bvOverlay);
  const offered = useGameFeatures().damageMeter;
  const shown = enabled && offered;
  const { pending, failed, toggle } = useMeterToggle(shown);

  if (setupAttention) {
    return (
      <StatusRow
        warning
        text="Damage tracking needs one more step on this PC before it can count anything."
      >
        <button type="button" className={COMBAT_ACTION_PRIMARY} onClick={onOpenSetup}>
          Open Setup
        </button>
      </StatusRow>
    );
  }

  function statusText() {
    if (failed) return `Could not ${failed} the meter. Try again.`;
    if (!offered) return 'Shows over AION 2, once the game is running.';
    if (!available) return TRACKING_OFF;
    if (shown) return 'On screen now. Drag it where you want it; it stays there.';
    return hasShortcut ? 'Hidden. Show it here, or with its shortcut.' : 'Hidden. Show it here.';
  }
  return (
    <StatusRow warning={failed !== null} text={statusText()}>
      {offered && (available || shown) && (
        <button type="button" className={COMBAT_ACTION_PRIMARY} disabled={pending} onClick={toggle}>
          {shown ? 'Hide meter' : 'Show meter'}
        </button>
      )}
    </StatusRow>
  );
}

interface StatusRowProps {
  warning: boolean;
  text: string;
  children: ReactNode;
}

function StatusRow({ warning, text, children }: StatusRowProps) {
  return (
    <div className="flex items-center justify-between gap-3 rounded-md bg-white/5 px-3 py-2">
      <p role="status" className={cn('text-sm', warning && 'text-warning')}>
        {text}
      </p>
      {children}
    </div>
  );
}
