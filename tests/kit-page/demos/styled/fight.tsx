import { useState } from 'react';
import { CodeIcon } from '@/renderer/src/aion2/fight/code-icon';
import { FightDetailTabs } from '@/renderer/src/aion2/fight/fight-detail-tabs';
import { FightStatistics } from '@/renderer/src/aion2/fight/fight-statistics';
import { EmptyTab, HeadlineNumbers, Rail } from '@/renderer/src/aion2/fight/fight-view-pieces';
import { TooltipProvider } from '@/renderer/src/ui/flat/tooltip';
import { partyFight } from '../../../support/party-fight';
import { CATALOG } from '../../../support/saved-fights';
import { Sample } from '../../sample';

export const title = 'Fight';

const fight = partyFight();

const RATES = [
  { value: 'all', label: 'Whole run', title: 'Every fight' },
  { value: 'ludra', label: 'Ludra', title: 'The kill' },
  { value: 'kernon', label: 'Kernon of the West', title: 'The last try' },
];

export default function FightDemo() {
  const [rail, setRail] = useState('all');
  return (
    <TooltipProvider>
      <div className="grid gap-6">
        <FightDetailTabs fight={fight} catalog={CATALOG} replayable />
        <div className="max-w-96">
          <FightStatistics fight={fight} catalog={CATALOG} interval={{ start: 10, end: 60 }} />
        </div>
        <section>
          <Sample label="Figures">
            <HeadlineNumbers
              label="Player statistics"
              metrics={[
                { label: 'damage', value: '1.24m', hint: '1,240,113 damage' },
                { label: 'eDPS', value: '8,312', unit: '/s', hint: 'eDPS · damage' },
                { label: 'of party', value: '24.5', unit: '%' },
              ]}
            />
          </Sample>
          <Sample label="Rail">
            <Rail label="Ranking" value={rail} options={RATES} onChange={setRail} />
          </Sample>
          <Sample label="Code icons">
            <CodeIcon label={{ icon: null, basicAttack: true }} className="size-5" />
            <CodeIcon label={{ icon: null }} className="size-5" />
          </Sample>
          <Sample label="Nothing to show">
            <EmptyTab title="No targets in this fight">
              This fight has only healing, effects or damage taken, so there is nothing to list.
            </EmptyTab>
          </Sample>
        </section>
      </div>
    </TooltipProvider>
  );
}
