import { LiveMeter } from '../meter/live-meter';

/** The place for everything about fights. */
export function CombatPage({ onOpenSetup }: { onOpenSetup: () => void }) {
  return (
    <div className="flex min-h-0 flex-1 flex-col p-4">
      <div className="bv-card flex min-h-0 flex-1 flex-col overflow-y-auto rounded-2xl p-3">
        <LiveMeter bridge={window.bvVantor} onOpenSetup={onOpenSetup} />
      </div>
    </div>
  );
}
