import type { FightFocus } from '@/shared/fights/aion2-fight-entries';
import type { OverlaySettings } from '@/shared/overlay/overlay';
import { useOverlayAppearance } from '../../hud/use-overlay-appearance';
import { BackedUpFights } from './backed-up-fights';
import { type CombatBridge, CombatBridgeContext } from './combat-bridge';
import { LocalFights } from './local-fights';

interface CombatWorkspaceProps {
  bridge: CombatBridge;
  source?: 'local' | 'account';
  canBackUp: boolean;
  /** What is measured and saved, once known. */
  settings?: OverlaySettings;
  /** A fight to open. */
  focus?: FightFocus | null;
  /** Another number is another request to open the fights. */
  sequence?: number;
}

/** The history of fights, on this PC or in the account. */
export function CombatWorkspace({
  bridge,
  source = 'local',
  canBackUp,
  settings,
  focus,
  sequence = 0,
}: CombatWorkspaceProps) {
  const { reduceMotion } = useOverlayAppearance().appearance;
  return (
    <CombatBridgeContext value={bridge}>
      <div
        data-reduce-motion={reduceMotion || undefined}
        className="flex min-h-0 min-w-0 flex-1 flex-col gap-2"
      >
        {source === 'account' && canBackUp ? (
          <BackedUpFights focus={focus} sequence={sequence} />
        ) : (
          <LocalFights
            canBackUp={canBackUp}
            settings={settings}
            focus={focus}
            sequence={sequence}
          />
        )}
      </div>
    </CombatBridgeContext>
  );
}
