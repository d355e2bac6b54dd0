import { type HostPackages, hostPackages } from '@/main/system/overwolf-host';
import type { WowForeverSession } from '@/shared/addon/wow-forever-session';
import { isRecord } from '@/shared/value-rules';

const WOW_FOREVER_GAME_ID = 28_268;
const PLAYER_INFO = 'player_info';
const REQUIRED_FEATURES = [PLAYER_INFO];
const FEATURE_ATTEMPTS = 10;
const FEATURE_RETRY_MS = 3000;

type HostEvent = { enable?(): void };
type Listener = (event: HostEvent, ...details: unknown[]) => void;

interface GameEventsProvider {
  on(event: string, listener: Listener): unknown;
  setRequiredFeatures(gameId: number, features: string[]): Promise<unknown>;
  getInfo(gameId: number): Promise<unknown>;
}

let session: WowForeverSession | null = null;

function isGameEventsProvider(value: unknown): value is GameEventsProvider {
  const provider = (value ?? {}) as Partial<GameEventsProvider>;
  return [provider.on, provider.setRequiredFeatures, provider.getInfo].every(
    (operation) => typeof operation === 'function',
  );
}

/** The player fields of the game's current information. */
export function playerInfo(answer: unknown): Record<string, unknown> {
  const answered = isRecord(answer) ? answer : {};
  const info = isRecord(answered.res) ? answered.res : answered;
  return isRecord(info[PLAYER_INFO]) ? info[PLAYER_INFO] : {};
}

/** The session with what became known of the player, or null when that is nothing new. */
export function withPlayerInfo(
  known: WowForeverSession,
  { character_name: name, player_level }: Record<string, unknown>,
): WowForeverSession | null {
  const characterName = (typeof name === 'string' && name.trim()) || known.characterName;
  const given = typeof player_level === 'string' ? Number(player_level) : player_level;
  const level = Number.isInteger(given) && (given as number) > 0 ? (given as number) : known.level;
  const changed = characterName !== known.characterName || level !== known.level;
  return changed ? { characterName, level } : null;
}

export function wowForeverSession(): WowForeverSession | null {
  return session;
}

/** Follows who plays, where the host can tell; elsewhere nobody ever does. */
export function followWowForeverSession(
  onChange: (session: WowForeverSession | null) => void,
  packages: HostPackages | undefined = hostPackages(),
): void {
  if (!packages) return;
  /** Tells apart the runs of the game: what is asked during one must not count for the next. */
  let launch = 0;
  let following = false;

  const publish = (next: WowForeverSession | null) => {
    session = next;
    onChange(next);
  };
  const learn = (fields: Record<string, unknown>) => {
    const next = session && withPlayerInfo(session, fields);
    if (next) publish(next);
  };

  async function requireFeatures(provider: GameEventsProvider, asked: number) {
    for (let attempt = 1; launch === asked; attempt += 1) {
      try {
        await provider.setRequiredFeatures(WOW_FOREVER_GAME_ID, REQUIRED_FEATURES);
        const answer = await provider.getInfo(WOW_FOREVER_GAME_ID);
        if (launch !== asked) return;
        learn(playerInfo(answer));
        console.info('[wow-forever-gep] Following WoW Forever.');
        return;
      } catch (error) {
        if (attempt === FEATURE_ATTEMPTS) {
          console.warn("[wow-forever-gep] Couldn't set required features", error);
          return;
        }
      }
      await new Promise((resolve) => setTimeout(resolve, FEATURE_RETRY_MS));
    }
  }

  function follow(provider: GameEventsProvider) {
    const on = (name: string, react: (event: HostEvent, detail: unknown) => void) =>
      provider.on(name, (event, gameId, detail) => {
        if (gameId === WOW_FOREVER_GAME_ID) react(event, detail);
      });
    on('game-detected', (event) => {
      event.enable?.();
      launch += 1;
      publish({ characterName: null, level: null });
      void requireFeatures(provider, launch);
    });
    on('game-exit', () => {
      launch += 1;
      publish(null);
    });
    on('new-info-update', (_event, update) => {
      if (isRecord(update) && update.category === PLAYER_INFO)
        learn({ [String(update.key)]: update.value });
    });
    on('elevated-privileges-required', () =>
      console.warn("[wow-forever-gep] WoW Forever runs as administrator; GEP can't read it."),
    );
    on('error', (_event, detail) => console.warn('[wow-forever-gep] GEP error', detail));
  }

  const followOnce = () => {
    if (following || !isGameEventsProvider(packages.gep)) return;
    following = true;
    follow(packages.gep);
  };
  packages.on('ready', (_event, name) => {
    if (name === 'gep') followOnce();
  });
  packages.on('failed-to-initialize', (_event, name) => {
    if (name === 'gep') console.warn('[wow-forever-gep] GEP failed to initialize.');
  });
  followOnce();
}
