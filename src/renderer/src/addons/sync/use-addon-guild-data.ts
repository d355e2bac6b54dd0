import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { type ConvexReactClient, useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { useEffect } from 'react';
import type { GuildDataPayload } from '@/shared/addon/addon-guild-data';
import { guildPanelSource } from '../../guild/guild-panel-source';
import { guildPanel, type RankingsPlace } from './addon-guild-panel';
import { currentMemberDetails } from './addon-member-details';
import { applyAddonIntents } from './apply-addon-intents';

const BUILD_MS = 600_000;
const CLAIM_MS = 5000;
const PLACE_FRESH_MS = 3_600_000;
const PLACE_KEPT_MS = 4_200_000;
const LOOK_AGAIN_MS = 250;

const addonPlace = makeFunctionReference<
  'query',
  { guildId: string; characterId: string },
  RankingsPlace
>('guildRankings/rankings:addonPlace');

const GUILD_DATA = ['vantor', 'addon-guild-data'] as const;
const INTENTS = ['vantor', 'addon-intents'] as const;

interface Scope {
  accountId: string;
  guildId: string;
  characterId: string;
  syncRevision: string;
}

const scopeKey = ({ accountId, guildId, characterId, syncRevision }: Scope) =>
  [accountId, guildId, characterId, syncRevision] as const;

/** The ranking changes slowly, so one place serves many builds. */
function rankingsPlace(backend: ConvexReactClient, cache: QueryClient, scope: Scope) {
  const { guildId, characterId } = scope;
  return cache
    .fetchQuery({
      queryKey: [...GUILD_DATA, 'rankings', ...scopeKey(scope)],
      queryFn: () => backend.query(addonPlace, { guildId, characterId }),
      staleTime: PLACE_FRESH_MS,
      gcTime: PLACE_KEPT_MS,
      retry: false,
    })
    .catch(() => null);
}

async function buildGuildData(
  backend: ConvexReactClient,
  cache: QueryClient,
  scope: Scope,
  signal: AbortSignal,
) {
  const { accountId, guildId, characterId } = scope;
  const now = Date.now();
  const source = await guildPanelSource({ guildId, characterId, now });
  const detailsScope = [accountId, guildId, characterId].join(':');
  const { battleNetLinked, profilesRevision } = source;
  const [details, rankings] = await Promise.all([
    currentMemberDetails(guildId, characterId, detailsScope, profilesRevision, now),
    battleNetLinked ? rankingsPlace(backend, cache, scope) : null,
  ]);
  signal.throwIfAborted();
  const payload = guildPanel({ ...source, rankings }, details, now, { guildId, characterId });
  return { payload, battleNetLinked };
}

async function writeToGame(payload: GuildDataPayload | null, accountId: string) {
  try {
    const { ok, error } = await window.bvVantor.writeAddonGuildData(payload, accountId);
    if (!ok) console.warn('[addon-guild-data]', error);
  } catch (cause) {
    console.warn('[addon-guild-data]', cause);
  }
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Builds the guild's data anew, after the build that may be under way. */
async function rebuild(cache: QueryClient, queryKey: readonly unknown[], signal: AbortSignal) {
  while (cache.isFetching({ queryKey, exact: true }) > 0) {
    if (signal.aborted) return;
    await wait(LOOK_AGAIN_MS);
  }
  if (!signal.aborted) await cache.refetchQueries({ queryKey, exact: true });
}

interface UseAddonGuildData {
  accountId: string;
  enabled: boolean;
  /** Null until known. */
  hasLinkedCharacter: boolean | null;
  syncRevision: string;
  guildId: string | null;
  characterId: string | null;
  characterName: string | null;
}

/** Tells the game about the guild, and carries out what the player asks for there. */
export function useAddonGuildData({
  accountId,
  enabled,
  hasLinkedCharacter,
  syncRevision,
  guildId,
  characterId,
  characterName,
}: UseAddonGuildData): { battleNetLinked: boolean | null } {
  const backend = useConvex();
  const cache = useQueryClient();
  const ready = enabled && !!guildId && !!characterId;
  const ids = { accountId, guildId: guildId ?? '', characterId: characterId ?? '' };
  const scope = { ...ids, syncRevision };
  const guildDataKey = [...GUILD_DATA, ...scopeKey(scope)];

  const { data } = useQuery({
    queryKey: guildDataKey,
    queryFn: ({ signal }) => buildGuildData(backend, cache, scope, signal),
    enabled: ready,
    staleTime: BUILD_MS,
    refetchInterval: BUILD_MS,
    refetchIntervalInBackground: true,
    refetchOnWindowFocus: false,
  });

  useQuery({
    queryKey: [...INTENTS, accountId, guildId, characterId],
    async queryFn({ signal }) {
      const character = { ...ids, characterName: characterName ?? '' };
      const applied = await applyAddonIntents(backend, character, signal);
      if (applied > 0) await rebuild(cache, guildDataKey, signal);
      return applied;
    },
    enabled: ready && !!characterName,
    refetchInterval: CLAIM_MS,
    refetchIntervalInBackground: true,
    refetchOnWindowFocus: false,
    retry: false,
  });

  const built = ready ? data : undefined;
  const cleared = !ready && hasLinkedCharacter === false;
  const payload = cleared ? null : built?.payload;
  useEffect(() => {
    if (payload !== undefined) void writeToGame(payload, accountId);
  }, [payload, accountId]);

  return { battleNetLinked: built?.battleNetLinked ?? null };
}
