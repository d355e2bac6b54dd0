import type { ReactNode } from 'react';
import {
  type LootControl,
  managedLoot,
  type Preflight,
  type Reservation,
} from '../../backend/functions/managed-loot';
import { useAnswer } from '../../backend/use-answer';
import { Section } from '../../ui/section';
import { SettingRow } from '../../ui/setting-row';
import { StatusBadge } from '../../ui/status-badge';
import type { ReservationStaging } from '../sync/use-addon-reservations';
import { DetailsPopover, Fact, Facts } from './decision-details';
import { ConfirmLootDialog } from './loot-confirmation';
import { ManagedRaidLoot, NoOfficer } from './managed-raid-loot';

export const RESERVATION_STATUS = {
  open: 'Reservations open',
  locked: 'Reservations locked',
  completed: 'Raid completed',
  cancelled: 'Raid cancelled',
} as const;

interface RaidLootPreflightProps {
  guildId: string;
  /** The officer's; null when none is followed. */
  characterId?: string | null;
  activityId: string;
  /** A session that is known to be managed, so that its decisions show in any case. */
  managedSessionId?: string;
  staging?: ReservationStaging;
}

/** What an officer decides about the loot of a raid. Nothing for a raid without reserves. */
export function RaidLootPreflight({ characterId, ...props }: RaidLootPreflightProps) {
  if (characterId) return <OfficerRaidLoot characterId={characterId} {...props} />;
  if (!props.managedSessionId) return null;
  return (
    <ManagedLootSection>
      <NoOfficer />
    </ManagedLootSection>
  );
}

type SectionParts = { badge?: ReactNode; action?: ReactNode; children: ReactNode };

function ManagedLootSection(parts: SectionParts) {
  return <Section title="Managed loot" {...parts} />;
}

export function OfficerRaidLoot({
  guildId,
  characterId,
  activityId,
  managedSessionId,
  staging,
}: RaidLootPreflightProps & { characterId: string }) {
  const preflight = useAnswer(managedLoot.preflight, { guildId, characterId, activityId });
  if (!preflight.known && preflight.failed) {
    return (
      <ManagedLootSection>
        <p role="alert" className="px-3.5 py-3 text-destructive text-sm">
          Couldn't check raid loot access.
        </p>
      </ManagedLootSection>
    );
  }
  const officer = { guildId, characterId };
  if (!preflight.value?.reservation) {
    return managedSessionId ? (
      <ManagedLootSection>
        <ManagedRaidLoot {...officer} sessionId={managedSessionId} />
      </ManagedLootSection>
    ) : null;
  }

  const { reservation, activityName, characterName, canManageLootHistory } = preflight.value;
  const { id: sessionId, status, archived, managed, control } = reservation;
  const statusText = archived ? 'Archived' : RESERVATION_STATUS[status];
  const cancelled = status === 'cancelled';
  return (
    <ManagedLootSection
      badge={<ControlBadge reservation={reservation} />}
      action={
        <ManagedLootDetailsPopover
          preflight={preflight.value}
          reservation={reservation}
          statusText={statusText}
        />
      }
    >
      {!managed && (
        <div className="px-3.5 py-3">
          <p className="text-sm">Managed loot isn't enabled</p>
          <p className="text-faint text-xs leading-5">{statusText}</p>
        </div>
      )}
      {managed && control?.canTakeControl && (
        <SettingRow
          label={holderLabel(control)}
          detail={cancelled && 'Raid cancelled. Control only allows reversing delivery.'}
        >
          <TakeRaidLootControl
            key={[guildId, characterId, sessionId, control.epoch].join(':')}
            {...officer}
            sessionId={sessionId}
            expectedEpoch={control.epoch}
            activityName={activityName}
            characterName={characterName}
            controllerName={control.characterName}
            assigned={control.assigned}
            cancelled={cancelled}
            canManageLootHistory={canManageLootHistory}
          />
        </SettingRow>
      )}
      {managed && (
        <ManagedRaidLoot
          {...officer}
          sessionId={sessionId}
          canRecordDelivery={canManageLootHistory}
          staging={staging}
        />
      )}
    </ManagedLootSection>
  );
}

function ControlBadge({ reservation: { managed, control } }: { reservation: Reservation }) {
  if (!managed) return <StatusBadge>Off</StatusBadge>;
  if (control?.isCurrentCharacter) return <StatusBadge tone="success">In control</StatusBadge>;
  if (control && !control.assigned) return <StatusBadge tone="warning">Unassigned</StatusBadge>;
  return null;
}

function holderLabel({ assigned, characterName }: LootControl) {
  if (!assigned) return 'No loot controller assigned';
  return `Controlled by ${characterName || 'another officer'}`;
}

function controllerLabel(control: LootControl | null | undefined) {
  if (!control) return '—';
  if (control.isCurrentCharacter) return 'You';
  return control.characterName || (control.assigned ? 'Another officer' : 'Unassigned');
}

const allowance = (allowed: boolean) => (allowed ? 'Allowed' : 'Missing');

type ManagedLootDetailsProps = {
  preflight: Preflight;
  reservation: Reservation;
  statusText: string;
};

export function ManagedLootDetailsPopover({
  preflight,
  reservation: { revision, managed, control },
  statusText,
}: ManagedLootDetailsProps) {
  return (
    <DetailsPopover label="Managed loot details">
      <Facts>
        <Fact term="Raid">{statusText}</Fact>
        {revision > 0 && (
          <Fact term="Revision" mono>
            {revision}
          </Fact>
        )}
        <Fact term="Controller">
          {controllerLabel(control)}
          {managed && control && ` · Epoch ${control.epoch}`}
        </Fact>
        <Fact term="Officer">{preflight.characterName}</Fact>
        <Fact term="Manage activities">{allowance(preflight.canManageActivities)}</Fact>
        <Fact term="Manage loot">{allowance(preflight.canManageLootHistory)}</Fact>
      </Facts>
    </DetailsPopover>
  );
}

type TakeRaidLootControlProps = {
  guildId: string;
  characterId: string;
  sessionId: string;
  expectedEpoch: number;
  activityName: string;
  /** The officer who takes over. */
  characterName: string;
  controllerName?: string | null;
  assigned: boolean;
  cancelled: boolean;
  canManageLootHistory: boolean;
};

export function TakeRaidLootControl({
  activityName,
  characterName,
  controllerName,
  assigned,
  cancelled,
  canManageLootHistory,
  ...request
}: TakeRaidLootControlProps) {
  const description = [
    `Assigns control of ${activityName} to ${characterName}.`,
    assigned && `${controllerName || 'The current officer'} will lose control.`,
    cancelled && 'This raid is cancelled; control only allows reversing delivery.',
  ];
  return (
    <ConfirmLootDialog
      triggerLabel="Take control"
      title="Take loot control?"
      description={description.filter(Boolean).join(' ')}
      warning={
        canManageLootHistory
          ? null
          : 'You need Manage Loot permission to record or reverse delivery.'
      }
      confirmLabel="Confirm takeover"
      pendingLabel="Taking control…"
      failureMessage="Couldn't take control of managed loot."
      order={managedLoot.takeControl}
      args={{ ...request, command: { kind: 'handoff' } }}
      about={request.sessionId}
    />
  );
}
