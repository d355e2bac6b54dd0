import { CircleCheck, Hammer, Search } from 'lucide-react';
import { useState } from 'react';
import { catalogFor, type RecipeCatalog } from '@/lib/wow-forever-recipe-catalog/catalog';
import type { CraftingRequest } from '../../backend/functions/guild-panel';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { useShownEntry } from '../../ui/hooks/use-shown-entry';
import { ListDetail } from '../../ui/list-detail';
import { LiveText } from '../../ui/live-text';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { timeAgo } from '../../ui/time';
import type { ClassMap } from '../game-classes';
import { type CraftingMember, professionName, sameCharacter } from './crafting-guild';
import { type People, RequestDetail } from './crafting-request-detail';
import {
  requesterLabel,
  requestStatus,
  type ViewerPart,
  viewerPart,
} from './crafting-request-status';
import { ItemTitle, RequestIcon } from './crafting-request-view';
import { useRecipeCatalogs } from './recipe-catalogs';

type CraftingRequestsProps = {
  guildId: string;
  characterName: string;
  requests: readonly CraftingRequest[];
  members: readonly CraftingMember[];
  people: People;
  classes: ClassMap;
  onOpenPerson: (characterId: string, name: string) => void;
  search: string;
  selected: string | null;
  onSelect: (requestId: string) => void;
  onClearSearch: () => void;
  canCreate: boolean;
  canManage: boolean;
  onCreate: () => void;
  now: number;
};

export function CraftingRequests(props: CraftingRequestsProps) {
  const { characterName, requests, members, search, selected, canCreate, onCreate, now } = props;
  const [finished, setFinished] = useState<string | null>(null);
  const catalogs = useRecipeCatalogs(requests.flatMap(professionsOf));
  const catalogOf = ({ profession }: CraftingRequest) =>
    profession === null ? null : catalogFor(catalogs, professionName(profession));

  const shown = matchingRequests(requests, search);
  const { shownId } = useShownEntry(shown.map(({ id }) => id));
  const opened =
    shown.find(({ id }) => id === selected) ?? shown.find(({ id }) => id === shownId) ?? null;

  const notice = (
    <LiveText>
      {finished && (
        <Notice tone="success" icon={<CircleCheck className="size-5" />} title={finished} />
      )}
    </LiveText>
  );
  const ask = canCreate && (
    <Button size="sm" onClick={onCreate}>
      Request a craft
    </Button>
  );

  if (requests.length === 0) {
    return (
      <>
        {notice}
        <Notice icon={<Hammer className="size-5" />} title="No open craft requests" action={ask}>
          Need something made? Ask and a guild crafter picks it up.
        </Notice>
      </>
    );
  }
  if (!opened) {
    return (
      <Notice
        icon={<Search className="size-5" />}
        title="No requests match"
        action={
          <Button size="sm" onClick={props.onClearSearch}>
            Clear search
          </Button>
        }
      />
    );
  }
  const self = members.find(({ name }) => sameCharacter(name, characterName));
  return (
    <ListDetail
      detailLabel="Request"
      detailKey={opened.id}
      listClassName="flex flex-col gap-4"
      list={
        <>
          {notice}
          <Section
            title="Active requests"
            badge={<StatusBadge>{shown.length}</StatusBadge>}
            action={ask}
          >
            {shown.map((request) => (
              <RequestRow
                key={request.id}
                request={request}
                catalog={catalogOf(request)}
                part={viewerPart(request, characterName)}
                now={now}
                selected={request === opened}
                onOpen={() => {
                  setFinished(null);
                  props.onSelect(request.id);
                }}
              />
            ))}
          </Section>
        </>
      }
      detail={
        <RequestDetail
          guildId={props.guildId}
          request={opened}
          catalog={catalogOf(opened)}
          part={viewerPart(opened, characterName)}
          myProfessions={self?.professions.map(({ name }) => professionName(name)) ?? []}
          canManage={props.canManage}
          people={props.people}
          classes={props.classes}
          onOpenPerson={props.onOpenPerson}
          now={now}
          onFinished={setFinished}
        />
      }
    />
  );
}

function professionsOf({ profession }: CraftingRequest) {
  return profession === null ? [] : [professionName(profession)];
}

function matchingRequests(requests: readonly CraftingRequest[], search: string) {
  const wanted = search.trim().toLowerCase();
  return requests.filter((request) => {
    const { itemName, requester, crafter, askedCrafter } = request;
    const texts = [itemName, requester, crafter, askedCrafter, ...professionsOf(request)];
    return texts.some((text) => text?.toLowerCase().includes(wanted));
  });
}

type RequestRowProps = {
  request: CraftingRequest;
  catalog: RecipeCatalog | null;
  part: ViewerPart;
  now: number;
  selected: boolean;
  onOpen: () => void;
};

function RequestRow({ request, catalog, part, now, selected, onOpen }: RequestRowProps) {
  const { at } = request;
  const { label, tone } = requestStatus(request, part === 'requester');
  const [profession = 'Any profession'] = professionsOf(request);
  return (
    <ContentRow
      icon={<RequestIcon request={request} catalog={catalog} />}
      tone={tone}
      eyebrow={`${requesterLabel(request, part)} asked${at > 0 ? ` · ${timeAgo(at, now)}` : ''}`}
      badge={
        <>
          <StatusBadge tone={tone}>{label}</StatusBadge>
          {part === 'asked' && <StatusBadge tone="primary">Asked you</StatusBadge>}
        </>
      }
      title={<ItemTitle request={request} catalog={catalog} />}
      detail={[profession, whoMakesIt(request, part)].filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={onOpen}
    />
  );
}

function whoMakesIt({ crafter, askedCrafter }: CraftingRequest, part: ViewerPart) {
  if (part === 'crafter') return "You're crafting";
  if (crafter) return `Crafter ${crafter}`;
  return askedCrafter && part !== 'asked' ? `Asked ${askedCrafter}` : null;
}
