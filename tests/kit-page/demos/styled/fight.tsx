import { FightStatistics } from '@/renderer/src/aion2/fight/fight-statistics';
import { TooltipProvider } from '@/renderer/src/ui/tooltip';
import { partyFight } from '../../../support/party-fight';
import { CATALOG } from '../../../support/saved-fights';

export const title = 'Fight';

const fight = partyFight();

export default function FightDemo() {
  return (
    <TooltipProvider>
      <div className="grid gap-4">
        <FightStatistics fight={fight} catalog={CATALOG} compact />
        <FightStatistics fight={fight} catalog={CATALOG} />
        <div className="w-96">
          <FightStatistics fight={fight} catalog={CATALOG} interval={{ start: 10, end: 60 }} />
        </div>
      </div>
    </TooltipProvider>
  );
}
