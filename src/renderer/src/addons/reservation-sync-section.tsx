import {
  vantorreservations_loadhelp3,
  vantorreservations_manualimport3,
  vantorreservations_revision2,
  vantorreservations_staged2,
  vantorreservations_stagingfailed3,
  vantorreservations_title2,
  vantorreservations_unconfirmed2,
  vantorreservations_unconfirmedstatus3,
} from 'generated/messages';
import { CircleHelp, Swords } from 'lucide-react';
import { iconUrl } from '@/lib/game-icon-origin';
import { ActivityPicture } from '../activities/activity-picture';
import { Button } from '../ui/flat/button';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../ui/raised/popover';
import { Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import type { ReservationStaging } from './sync/use-addon-reservations';

const RAID_PICTURE = iconUrl('inv_misc_head_dragon_01');

/** The soft reserves that wait in the addon's folder until the game reads them. */
export function ReservationSyncSection({ sync }: { sync: ReservationStaging }) {
  if (sync.status === 'idle' || (sync.status === 'staged' && sync.raids.length === 0)) return null;
  return (
    <Section title={vantorreservations_title2()} action={<LoadHelp />}>
      {sync.status === 'failed' ? (
        <p role="alert" className="px-3.5 py-3 text-sm text-warning">
          {vantorreservations_stagingfailed3({ message: sync.message })}
        </p>
      ) : (
        <>
          <ul className="divide-y divide-border">
            {sync.raids.map(({ raidId, title, revision }) => (
              <li key={raidId} className="flex items-center gap-3 px-3.5 py-2.5">
                <span
                  aria-hidden
                  className="grid size-8 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted"
                >
                  <ActivityPicture url={RAID_PICTURE} glyph={<Swords className="size-4" />} />
                </span>
                <span className="min-w-0 flex-1 truncate font-semibold text-sm">{title}</span>
                <span className="shrink-0 text-muted text-xs">
                  {vantorreservations_revision2({ revision })}
                </span>
              </li>
            ))}
          </ul>
          <div className="flex flex-wrap items-center gap-2.5 px-3.5 py-3 text-muted text-xs">
            <StatusBadge tone="warning">{vantorreservations_unconfirmedstatus3()}</StatusBadge>
            {vantorreservations_staged2()}
          </div>
        </>
      )}
    </Section>
  );
}

function LoadHelp() {
  return (
    <Popover>
      <PopoverTrigger
        render={
          <Button
            size="sm"
            variant="ghost"
            aria-label={vantorreservations_loadhelp3()}
            className="w-8 px-0"
          />
        }
      >
        <CircleHelp aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="end">
        <PopoverTitle>{vantorreservations_loadhelp3()}</PopoverTitle>
        <p>{vantorreservations_unconfirmed2()}</p>
        <p className="text-muted">{vantorreservations_manualimport3()}</p>
      </PopoverContent>
    </Popover>
  );
}
