import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { refusalCode } from '@/lib/error-message-utils';
import type { GuildDataPayload } from '@/shared/addon/addon-guild-data';
import { backendNow, HOUR_MS, MINUTE_MS } from '@/shared/clock';
import { ask } from '../../backend/door';
import { addonSync } from '../../backend/functions/addon';
import { guildPanelSource } from '../../guild/guild-panel-source';
import { guildPanel } from './addon-guild-panel';
import { currentMemberDetails } from './addon-member-details';
import { applyAddonIntents } from './apply-addon-intents';

const BUILD_MS = 10 * MINUTE_MS;
const TRY_AGAIN_MS = MINUTE_MS;
const PLACE_FRESH_MS = HOUR_MS;
const PLACE_KEPT_MS = 70 * MINUTE_MS;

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
function rankingsPlace(cache: QueryClient, scope: Scope) {
  const { guildId, characterId } = scope;
  return cache
    .fetchQuery({
      queryKey: [...GUILD_DATA, 'rankings', ...scopeKey(scope)],
      queryFn: () => ask(addonSync.place, { guildId, characterId }),
      staleTime: PLACE_FRESH_MS,
      gcTime: PLACE_KEPT_MS,
      retry: false,
    })
    .catch(() => null);
}

async function buildGuildData(cache: QueryClient, scope: Scope, signal: AbortSignal) {
  const { accountId, guildId, characterId } = scope;
  const now = Date.now();
  const source = await guildPanelSource({ guildId, characterId, now: backendNow() });
  const detailsScope = [accountId, guildId, characterId].join(':');
  const { battleNetLinked, profilesRevision } = source;
  const [details, rankings] = await Promise.all([
    currentMemberDetails(guildId, characterId, detailsScope, profilesRevision, now),
    battleNetLinked ? rankingsPlace(cache, scope) : null,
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

/** Builds the guild's data anew. A build under way may have read the guild before it changed. */
async function rebuild(cache: QueryClient, queryKey: readonly unknown[]) {
  const build = () => cache.refetchQueries({ queryKey, exact: true });
  // The very first one can't be begun anew, only waited for.
  if (cache.getQueryData(queryKey) === undefined) await build();
  await build();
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
  const cache = useQueryClient();
  const ready = enabled && !!guildId && !!characterId;
  const ids = { accountId, guildId: guildId ?? '', characterId: characterId ?? '' };
  const scope = { ...ids, syncRevision };
  const guildDataKey = [...GUILD_DATA, ...scopeKey(scope)];

  const { data, error } = useQuery({
    queryKey: guildDataKey,
    queryFn: ({ signal }) => buildGuildData(cache, scope, signal),
    enabled: ready,
    staleTime: BUILD_MS,
    refetchInterval: ({ state: { error } }) =>
      error && !refusalCode(error) ? TRY_AGAIN_MS : BUILD_MS,
    refetchIntervalInBackground: true,
    refetchOnWindowFocus: false,
    // The cache's own retries wait until somebody looks at the page, and the game's requests with them.
    retry: false,
  });
  useEffect(() => {
    if (error) console.warn('[addon-guild-data]', error);
  }, [error]);

  const claims = ready && !!characterName;
  const { refetch: claim } = useQuery({
    queryKey: [...INTENTS, accountId, guildId, characterId],
    async queryFn({ signal }) {
      const character = { ...ids, characterName: characterName ?? '' };
      const applied = await applyAddonIntents(character, signal);
      if (applied > 0) await rebuild(cache, guildDataKey);
      return applied;
    },
    enabled: claims,
    refetchOnWindowFocus: false,
    retry: false,
    // Nobody reads what it answers, every few seconds.
    notifyOnChangeProps: [],
  });
  useEffect(() => {
    if (claims) return window.bvVantor.onTick(() => void claim({ cancelRefetch: false }));
  }, [claims, claim]);

  const built = ready ? data : undefined;
  const cleared = !ready && hasLinkedCharacter === false;
  const payload = cleared ? null : built?.payload;
  useEffect(() => {
    if (payload !== undefined) void writeToGame(payload, accountId);
  }, [payload, accountId]);

  return { battleNetLinked: built?.battleNetLinked ?? null };
}
