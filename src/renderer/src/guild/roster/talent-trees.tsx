import { ownEntry } from '@/lib/own-entry';
import type { TalentAllocation } from '@/lib/wow-talents/battle-net-talents';
import type {
  TalentCatalogTalent,
  TalentCatalogTree,
  TalentClassCatalog,
} from '@/lib/wow-talents/catalog-types';
import { cn } from '../../ui/cn';
import { Skeleton } from '../../ui/flat/skeleton';
import { Tip } from '../../ui/flat/tooltip';
import { Picture } from '../../ui/picture';

const TREE_COLUMNS = 4;

type Allocated = Pick<TalentAllocation, 'ranks'>;

function rankOf({ ranks }: Allocated, talentId: string) {
  return ownEntry(ranks, talentId) ?? 0;
}

function treePoints({ talents }: TalentCatalogTree, allocation: Allocated) {
  return talents.reduce((points, { id }) => points + rankOf(allocation, id), 0);
}

export function talentTreePoints(
  catalog: Pick<TalentClassCatalog, 'trees'>,
  allocation: Allocated,
): number[] {
  return catalog.trees.map((tree) => treePoints(tree, allocation));
}

const THREE_TREES = 'grid grid-cols-3 divide-x divide-border';
const TREE_GRID = 'grid justify-items-center gap-x-1 gap-y-2.5 px-3 py-4';
const FOUR_COLUMNS = { gridTemplateColumns: `repeat(${TREE_COLUMNS}, minmax(0, 1fr))` };

type TalentTreesProps = { catalog: TalentClassCatalog; allocation: TalentAllocation };

export function TalentTrees({ catalog, allocation }: TalentTreesProps) {
  const points = talentTreePoints(catalog, allocation);
  return (
    <div className={THREE_TREES}>
      {catalog.trees.map(({ id, name, icon, talents }, index) => {
        const rows = talents.reduce((most, { row }) => Math.max(most, row), 1);
        return (
          <section key={id} aria-label={name} className="min-w-0">
            <header className="flex items-center gap-2 border-b px-3 py-2.5">
              <Picture src={icon} className="size-5 shrink-0 rounded object-cover" />
              <h3 className="min-w-0 flex-1 truncate font-medium text-xs">{name}</h3>
              <span className="font-semibold text-sm tabular-nums">{points[index]}</span>
            </header>
            <div
              className={TREE_GRID}
              style={{ ...FOUR_COLUMNS, gridTemplateRows: `repeat(${rows}, auto)` }}
            >
              {talents.map((talent) => (
                <div
                  key={talent.id}
                  style={{ gridRowStart: talent.row, gridColumnStart: talent.column }}
                >
                  <TalentNode talent={talent} rank={rankOf(allocation, talent.id)} />
                </div>
              ))}
            </div>
          </section>
        );
      })}
    </div>
  );
}

const NODE_LOOKS = {
  unspent: { border: 'border-border', badge: 'text-faint' },
  spent: { border: 'border-success', badge: 'text-success-text' },
  full: { border: 'border-warning', badge: 'text-warning' },
};

type TalentProps = { talent: TalentCatalogTalent; rank: number };

export function TalentNode({ talent, rank }: TalentProps) {
  const { name, icon, maxRank } = talent;
  const { border, badge } = NODE_LOOKS[rank >= maxRank ? 'full' : rank > 0 ? 'spent' : 'unspent'];
  return (
    <Tip content={<TalentHint talent={talent} rank={rank} />}>
      <button
        type="button"
        aria-label={`${name}, rank ${rank} of ${maxRank}`}
        className={cn('relative block size-9 rounded-md border bg-deep', border)}
      >
        <Picture
          src={icon}
          className={cn(
            'size-full rounded-[5px] object-cover',
            rank === 0 && 'opacity-35 grayscale',
          )}
        />
        <span
          aria-hidden
          className={cn(
            'absolute -right-1.5 -bottom-1.5 rounded bg-deep px-1 font-semibold text-[0.625rem] leading-4 tabular-nums',
            badge,
          )}
        >
          {rank}/{maxRank}
        </span>
      </button>
    </Tip>
  );
}

export function TalentHint({ talent, rank }: TalentProps) {
  const { name, maxRank, ranks } = talent;
  const text = ranks[Math.max(1, rank) - 1]?.text;
  return (
    <>
      <span className="font-semibold">{name}</span>
      <span className="text-muted">
        Rank {rank}/{maxRank}
      </span>
      {text && <span>{text}</span>}
    </>
  );
}

const SEVEN_ROWS = Array.from({ length: 7 * TREE_COLUMNS }, (_, index) => index);

export function TalentTreesSkeleton() {
  return (
    <div role="status" aria-label="Loading talents" className={THREE_TREES}>
      {[0, 1, 2].map((tree) => (
        <div key={tree}>
          <div className="flex items-center gap-2 border-b px-3 py-2.5">
            <Skeleton className="size-5" />
            <Skeleton className="h-3.5 w-20" />
          </div>
          <div className={TREE_GRID} style={FOUR_COLUMNS}>
            {SEVEN_ROWS.map((place) => (
              <Skeleton key={place} className="size-9" />
            ))}
          </div>
        </div>
      ))}
    </div>
  );
}
