import { useState } from 'react';
import { useOverlayStatus } from '../../player/use-overlay-status';
import { Tabs, TabsList, TabsTrigger } from '../../ui/raised/tabs';
import { HomeSetupNotice } from '../setup/home-setup-notice';
import { CombatWorkspace } from './combat-workspace';
import { COMBAT_TABS } from './combat-workspace-parts';

const SOURCES = [
  { value: 'local', label: 'Fights on this PC' },
  { value: 'account', label: 'Account backups' },
] as const;

type Source = (typeof SOURCES)[number]['value'];

/** The place for everything about fights. */
export function CombatPage({ onOpenSetup }: { onOpenSetup: () => void }) {
  const [source, setSource] = useState<Source>('local');
  const settings = useOverlayStatus()?.settings;
  return (
    <div className="bv-card flex min-h-0 flex-1 flex-col gap-3 overflow-hidden rounded-tl-2xl pt-1 pr-4 pb-3 pl-8">
      <Tabs
        value={source}
        onValueChange={(value) => {
          const chosen = SOURCES.find((option) => option.value === value);
          if (chosen) setSource(chosen.value);
        }}
      >
        <TabsList variant="segmented" aria-label="Combat history source" className={COMBAT_TABS}>
          {SOURCES.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
      {/* Without it, fights would never appear. */}
      <HomeSetupNotice damageMeter onOpen={onOpenSetup} />
      <CombatWorkspace bridge={window.bvVantor} source={source} canBackUp settings={settings} />
    </div>
  );
}
