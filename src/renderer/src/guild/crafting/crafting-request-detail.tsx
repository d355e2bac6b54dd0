import type { ReactNode } from 'react';
import type { RecipeCatalog } from '@/lib/wow-forever-recipe-catalog/catalog';
import { type Order, PATIENCE_MS } from '../../backend/door';
import { crafting } from '../../backend/functions/crafting';
import type { CraftingRequest } from '../../backend/functions/guild-panel';
import { useOrder } from '../../backend/use-order';
import { useFollowedCharacter } from '../../player/followed-character';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { useArmedPress } from '../../ui/hooks/use-armed-press';
import { PressTwice } from '../../ui/press-twice';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { timeAgo } from '../../ui/time';
import { type ClassMap, memberClass } from '../game-classes';
import { ClassName, MemberAvatar } from '../member-avatar';
import { isClaimable, type MemberRecipes, professionName } from './crafting-guild';
import { requestStatus, type ViewerPart } from './crafting-request-status';
import { nextStep, type ProgressAction, progressAction } from './crafting-request-steps';
import { ItemTitle, RequestIcon } from './crafting-request-view';

export type People = ReadonlyMap<string, MemberRecipes>;

type Opener = (characterId: string, name: string) => void;

type RequestDetailProps = {
  guildId: string;
  request: CraftingRequest;
  catalog: RecipeCatalog | null;
  part: ViewerPart;
  /** What the viewer can craft, by its proper names. */
  myProfessions: readonly string[];
  canManage: boolean;
  people: People;
  classes: ClassMap;
  onOpenPerson: Opener;
  now: number;
  /** Hears what became of a request that has ended. */
  onFinished: (sentence: string) => void;
};

export function RequestDetail(props: RequestDetailProps) {
  const { request, catalog, part } = props;
  const profession = request.profession === null ? null : professionName(request.profession);
  const { label, tone } = requestStatus(request, part === 'requester');
  return (
    <Section title="Request" badge={<StatusBadge tone={tone}>{label}</StatusBadge>}>
      <div className="flex items-center gap-3 px-3.5 py-3">
        <span aria-hidden className="grid size-9 shrink-0 place-items-center text-muted">
          <RequestIcon request={request} catalog={catalog} />
        </span>
        <div className="min-w-0">
          <p title={request.itemName} className="truncate font-semibold text-sm">
            <ItemTitle request={request} catalog={catalog} />
          </p>
          <p className="truncate text-muted text-xs">{profession ?? 'Any profession'}</p>
        </div>
      </div>
      <Facts {...props} />
      <Actions {...props} profession={profession} />
    </Section>
  );
}

function Facts({ request, part, now, people, classes, onOpenPerson }: RequestDetailProps) {
  const { requester, crafter, askedCrafter, note, at, materialsSuppliedBy } = request;
  const whoIs = { people, classes, onOpen: onOpenPerson };
  const [self, others] =
    materialsSuppliedBy === 'crafter'
      ? [part === 'crafter' && 'You provide them', 'The crafter provides them']
      : [part === 'requester' && 'You bring them', 'The requester brings them'];
  return (
    <dl className="flex flex-col gap-2.5 px-3.5 py-3 text-sm">
      <Fact label="Asked by">
        {part === 'requester' ? (
          'You'
        ) : (
          <Person
            name={requester || 'Former member'}
            characterId={request.requesterCharacterId}
            {...whoIs}
          />
        )}
        {at > 0 && <span className="shrink-0 text-faint text-xs">{timeAgo(at, now)}</span>}
      </Fact>
      {askedCrafter && crafter === null && (
        <Fact label="Asked">{part === 'asked' ? 'You, by name' : askedCrafter}</Fact>
      )}
      <Fact label="Crafter">
        {part === 'crafter' ? (
          'You'
        ) : crafter === null ? (
          <span className="text-faint">Nobody yet</span>
        ) : (
          <Person name={crafter} characterId={request.crafterCharacterId} {...whoIs} />
        )}
      </Fact>
      <Fact label="Materials">{self || others}</Fact>
      {note && (
        <div>
          <dt className="text-muted">Note</dt>
          <dd className="wrap-anywhere mt-1 select-text whitespace-pre-line">{note}</dd>
        </div>
      )}
    </dl>
  );
}

function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex min-h-6 items-center justify-between gap-4">
      <dt className="shrink-0 text-muted">{label}</dt>
      <dd className="wrap-anywhere flex min-w-0 items-center justify-end gap-2 text-right">
        {children}
      </dd>
    </div>
  );
}

type PersonProps = {
  name: string;
  characterId: string | null;
  people: People;
  classes: ClassMap;
  onOpen: Opener;
};

export function Person({ name, characterId, people, classes, onOpen }: PersonProps) {
  const identity = characterId === null ? undefined : people.get(characterId);
  const gameClass = memberClass(classes, identity?.characterClass);
  const person = (
    <>
      <MemberAvatar size="sm" name={name} imageUrl={identity?.avatarUrl} gameClass={gameClass} />
      <ClassName name={name} gameClass={gameClass} className="min-w-0" />
    </>
  );
  if (characterId === null) {
    return <span className="flex min-w-0 items-center gap-2">{person}</span>;
  }
  return (
    <Tip content={`Open ${name}'s profile`}>
      <button
        type="button"
        className="-mx-1.5 -my-0.5 flex min-w-0 items-center gap-2 rounded-md px-1.5 py-0.5 transition-colors hover:bg-control-hover"
        onClick={() => onOpen(characterId, name)}
      >
        {person}
      </button>
    </Tip>
  );
}

const STEPS: Record<
  ProgressAction['mutation'],
  Order<{ guildId: string; requestId: string; status?: 'in_progress' }, null>
> = {
  start: crafting.updateStatus,
  review: crafting.complete,
  ready: crafting.markReady,
  collect: crafting.confirmCollection,
};

function Actions(props: RequestDetailProps & { profession: string | null }) {
  const { guildId, request, part, myProfessions, canManage, profession, onFinished } = props;
  const { id: requestId, itemName } = request;
  const call = { guildId, requestId };
  const progress = progressAction(request, part);
  const character = useFollowedCharacter();
  const about = `${requestId} for ${character?.characterId}`;

  const cancel = useOrder(crafting.cancel, {
    about,
    otherwise: "Couldn't cancel this request.",
    onceDone: () => onFinished(`Cancelled the request for ${itemName}.`),
  });
  const giveBack = useOrder(crafting.unclaim, {
    about,
    otherwise: "Couldn't give this request back.",
  });
  const claim = useOrder(crafting.claim, {
    about,
    otherwise: "Couldn't claim this request.",
  });
  const step = useOrder(STEPS[progress?.mutation ?? 'start'], {
    about,
    otherwise: "Couldn't update this request.",
    onceDone() {
      if (progress?.mutation === 'collect') onFinished(`Collected ${itemName}. Enjoy it!`);
    },
  });
  const cancelPress = useArmedPress(() => cancel.run(call), PATIENCE_MS);
  const giveBackPress = useArmedPress(() => giveBack.run(call), PATIENCE_MS);
  const claimPress = useArmedPress(() => claim.run(call), PATIENCE_MS);
  const { busy } = step;
  const failure = cancel.failure ?? giveBack.failure ?? claim.failure ?? step.failure;

  const mine = part === 'requester';
  const canCancel = mine || canManage;
  const canClaim =
    !mine && isClaimable(request) && profession !== null && myProfessions.includes(profession);
  const canGiveBack =
    part === 'crafter' && !['ready_to_collect', 'pending_review'].includes(request.status);
  const hint = nextStep(request, part, profession);
  if (!canClaim && !canCancel && !progress && !canGiveBack && !hint) return null;

  return (
    <div className="flex flex-col gap-2.5 px-3.5 py-3">
      {failure ? (
        <p role="alert" className="wrap-anywhere text-destructive text-xs leading-5">
          {failure}
        </p>
      ) : (
        hint && <p className="wrap-anywhere text-faint text-xs leading-5">{hint}</p>
      )}
      <div className="flex flex-wrap justify-end gap-2 empty:hidden">
        {canCancel && (
          <PressTwice
            variant="ghost"
            press={cancelPress}
            disabled={busy}
            label={mine ? 'Cancel request' : 'Cancel as officer'}
            armed="Press again to cancel"
            sending="Cancelling…"
          />
        )}
        {canGiveBack && (
          <PressTwice
            variant="outline"
            press={giveBackPress}
            disabled={busy}
            label="Give it back"
            armed="Press again to give back"
            sending="Giving back…"
          />
        )}
        {canClaim && (
          <PressTwice
            variant="primary"
            press={claimPress}
            disabled={busy}
            label="I'll make it"
            armed="Press again to claim"
            sending="Claiming…"
          />
        )}
        {progress && (
          <Button
            // Each step has a button of its own, which ends a double press.
            key={progress.mutation}
            size="sm"
            variant="primary"
            disabled={busy}
            onClick={() =>
              void step.run(
                progress.mutation === 'start' ? { ...call, status: 'in_progress' } : call,
              )
            }
          >
            {step.running ? progress.busy : progress.label}
          </Button>
        )}
      </div>
    </div>
  );
}
