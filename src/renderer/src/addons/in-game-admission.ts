import type { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import type { InGameObservation } from '../player/addon/use-saved-game-snapshot';
import { dashboardShell } from '../player/backend-functions';

/** One of several characters that a save may stand for. */
export interface AdmissionChoice {
  characterId: string;
  level: number | null;
  className: string | null;
  region: string;
  realm: string;
  guildName: string | null;
}

/** The backend's offer to join without being asked. It is sent back as it came. */
type AutomaticJoinOffer = { userId: string; characterId: string };

export type AdmissionStatus =
  /** The guild isn't on the service. */
  | 'none'
  | 'join'
  | 'apply'
  | 'pending'
  /** The character is a member already. */
  | 'follow'
  | 'chooseCharacter'
  | 'closed'
  | 'elsewhere'
  | 'taken'
  | 'full';

/** What the account may do about the guild that its character was seen in. */
export interface InGameAdmission {
  status: AdmissionStatus;
  guild: { id: string; name: string } | null;
  /** Without an id, the account doesn't have the character yet. */
  character: { id?: string | null; name: string };
  message?: string | null;
  roleNames?: string[];
  syncsDiscordRoles?: boolean;
  applicationKind?: string;
  characterChoices?: AdmissionChoice[];
  /** A member that is probably this character under another name. */
  likelyMatch?: { characterId: string; name: string } | null;
  automatic?: AutomaticJoinOffer | null;
}

export const inGameAdmission = makeFunctionReference<
  'query',
  InGameObservation & { characterId?: string },
  InGameAdmission
>('guildRoster/admission:inGameAdmission');

const joinInGameGuild = makeFunctionReference<
  'action',
  InGameObservation & { guildId: string; characterId?: string; automatic?: AutomaticJoinOffer }
>('guildRoster/admission:joinInGameGuild');

const adoptName = makeFunctionReference<
  'mutation',
  InGameObservation & { guildId: string; memberCharacterId: string }
>('guildRoster/admission:adoptInGameName');

/** The change is made by then: whether the dashboard can be read says nothing about it. */
async function followDashboard(backend: ConvexReactClient) {
  await backend.query(dashboardShell, {}).catch(() => {});
}

interface Join {
  observation: InGameObservation;
  guildId: string;
  characterId?: string;
  automatic?: AutomaticJoinOffer;
}

export async function joinGuild(
  backend: ConvexReactClient,
  { observation, guildId, characterId, automatic }: Join,
) {
  await backend.action(joinInGameGuild, {
    ...observation,
    guildId,
    ...(characterId && { characterId }),
    ...(automatic && { automatic }),
  });
  if (!automatic) await followDashboard(backend);
}

interface Adoption {
  observation: InGameObservation;
  guildId: string;
  memberCharacterId: string;
}

/** Gives one of the guild's characters the name that it has in the game. */
export async function adoptInGameName(
  backend: ConvexReactClient,
  { observation, ...member }: Adoption,
) {
  await backend.mutation(adoptName, { ...observation, ...member });
  await followDashboard(backend);
}

export function levelAndClass({ level, className }: AdmissionChoice): string {
  return [level !== null && `Level ${level}`, className].filter(Boolean).join(' ');
}

export function whereabouts({ region, realm, guildName }: AdmissionChoice): string {
  return [region, realm, guildName ?? 'No guild'].filter(Boolean).join(' · ');
}

export function characterChoiceCaption(choice: AdmissionChoice): string {
  return [levelAndClass(choice), whereabouts(choice)].filter(Boolean).join(' · ');
}

type NamesakeChoices =
  | { kind: 'single' }
  | { kind: 'choose'; choices: { characterId: string; caption: string }[] }
  /** Nobody could tell them apart here. */
  | { kind: 'review' };

/** Whether the user can say which of several characters of one name is playing. */
export function namesakeChoices(admission: InGameAdmission | null): NamesakeChoices {
  if (!admission?.characterChoices) return { kind: 'single' };
  const choices = admission.characterChoices.map((choice) => ({
    characterId: choice.characterId,
    caption: characterChoiceCaption(choice),
  }));
  const captions = new Set(choices.map(({ caption }) => caption));
  return choices.length > 1 && captions.size === choices.length
    ? { kind: 'choose', choices }
    : { kind: 'review' };
}
