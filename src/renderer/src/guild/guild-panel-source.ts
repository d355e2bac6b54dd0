import type { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';

type Panel = { guildId: string; characterId: string };

const guildData = makeFunctionReference<
  'query',
  Panel & { now: number; includeMembers: false },
  Record<string, unknown>
>('gameAddon/guildData:guildData');

const guildRoster = makeFunctionReference<'query', Panel, PanelMember[]>(
  'gameAddon/guildData:guildRoster',
);

/** The long lists of every member: recipes, talents. */
export const memberDetails = makeFunctionReference<
  'query',
  Panel & { paginationOpts: { numItems: number; cursor: string | null } },
  unknown
>('gameAddon/guildData:memberDetails');

export interface PanelMember {
  /** Members are told apart by it. */
  name: string;
  linked: boolean;
  player?: string | null;
  isMain: boolean;
  role?: string | null;
  discordId?: string | null;
  /** What Battle.net says about the character. */
  profile?: MemberProfile | null;
}

export interface MemberProfile {
  fetchedAt: number;
  itemLevel?: number | null;
  talents: { name: string; points: number }[];
  gear?: { slot: string; itemId: number; enchantId?: number; bonusIds: number[] }[];
  professions: {
    name: string;
    skill: number;
    max: number;
    primary: boolean;
    recipeCount?: number;
    recipes?: string[];
  }[];
}

/** A guild as one of its characters sees it. Its readers take what they need, whatever is there. */
export type GuildPanelSource = Record<string, unknown> & { members: PanelMember[] };

export async function guildPanelSource(
  backend: Pick<ConvexReactClient, 'query'>,
  { guildId, characterId, now }: Panel & { now: number },
): Promise<GuildPanelSource> {
  const [panel, members] = await Promise.all([
    backend.query(guildData, { guildId, characterId, now, includeMembers: false }),
    backend.query(guildRoster, { guildId, characterId }),
  ]);
  return { ...panel, members };
}
