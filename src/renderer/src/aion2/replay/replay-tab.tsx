import { Play } from 'lucide-react';
import { useMemo } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { Button } from '../../ui/flat/button';
import { EmptyTab } from '../fight/fight-view-pieces';
import { fightIdentity } from '../history/fight-actors';
import { historyFightKind } from '../history/fight-filters';
import { targetLabel } from '../meter/combat-labels';
import type { FightReplay } from './fight-replay';
import type { ReplayPerson } from './replay-arena';
import { replayArena, replayEvents } from './replay-frame';
import { ReplayStage } from './replay-stage';

interface ReplayTabProps {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  replay?: FightReplay | null;
  onStart: () => void;
}

function person(
  fight: MeterFight,
  { targets }: CombatDetail,
  catalog: CombatCatalog | null,
  key: string,
): ReplayPerson {
  const target = targets.find((one) => one.key === key);
  if (target) {
    const { name, icon } = targetLabel(catalog, target);
    return { name, icon, classId: null, own: false };
  }
  const known = fightIdentity(fight, key);
  const own = key === 'own' || (known?.own ?? false);
  const unnamed = key === 'own' ? 'You' : 'Unknown player';
  return { name: known?.name ?? unnamed, classId: known?.classId ?? null, own, icon: null };
}

/** Everything about the map that stays the same during the fight. */
function replaySetting(fight: MeterFight, detail: CombatDetail, catalog: CombatCatalog | null) {
  const arena = replayArena(detail);
  if (!arena) return null;
  const people = new Map(
    [...detail.targets, ...detail.actors].map(({ key }) => [
      key,
      person(fight, detail, catalog, key),
    ]),
  );
  const who = (key: string) => people.get(key) ?? person(fight, detail, catalog, key);
  const tracked = detail.targets.filter(({ key }) =>
    detail.replay?.positions.some((track) => track.key === key),
  );
  const onlyBoss =
    tracked.length === 1 && historyFightKind(fight, catalog) === 'boss' ? tracked[0]!.key : null;
  const events = replayEvents(detail, (key) => {
    if (key === 'own') return 'You';
    return key === onlyBoss ? 'Boss' : who(key).name;
  });
  return { arena, who, events };
}

/** The fight played back on a map. */
export function ReplayTab({ fight, detail, catalog, replay, onStart }: ReplayTabProps) {
  const setting = useMemo(() => replaySetting(fight, detail, catalog), [fight, detail, catalog]);
  if (!setting) {
    return (
      <EmptyTab title="No positions for this fight">
        Fights saved before replays, or where the game sent no positions, have nothing to draw.
      </EmptyTab>
    );
  }
  if (fight.live) {
    return (
      <EmptyTab title="This fight is still going">
        It can be played back once it has ended.
      </EmptyTab>
    );
  }
  if (!replay) {
    return (
      <Button variant="primary" onClick={onStart}>
        <Play aria-hidden="true" className="size-3.5 fill-current" />
        Play the fight
      </Button>
    );
  }
  return <ReplayStage detail={detail} replay={replay} {...setting} />;
}
