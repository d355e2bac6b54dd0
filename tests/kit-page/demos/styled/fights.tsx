import { useState } from 'react';
import { TooltipProvider } from '@/renderer/src/ui/flat/tooltip';
import { FightList } from '../../../support/fight-list';
import { savedFights } from '../../../support/saved-fights';

export const title = 'Fights';

const BOXES = [
  { width: 1080, paginated: false },
  { width: 420, paginated: false },
  { width: 320, paginated: true },
];

export default function FightsDemo() {
  const [fights] = useState(() => {
    const [running, ...saved] = savedFights(60);
    return [
      { ...running!, sourceKey: 'live', live: true },
      { ...saved[0]!, partial: true },
      ...saved.slice(1),
    ];
  });
  return (
    <TooltipProvider>
      <div className="flex flex-wrap gap-4">
        {BOXES.map(({ width, paginated }) => (
          <div
            key={width}
            data-width={width}
            className="bv-card flex rounded-2xl p-3"
            style={{ width, height: 720 }}
          >
            <FightList fights={fights} paginated={paginated} />
          </div>
        ))}
      </div>
    </TooltipProvider>
  );
}
