import { useLiveQuery } from '../backend/use-live-query';
import { activityDetails } from './backend-functions';
import { useFollowedCharacter } from './followed-character';

export interface ActivityPartyMember {
  characterId: string;
  characterName: string;
  avatarUrl?: string | null;
  isActiveCharacter: boolean;
  isLeader: boolean;
  /** "tank", "healer", "dps", "support" or another word of the game. */
  role?: string | null;
  /** Stands in place of the role's own text and colour. */
  roleLabel?: string | null;
  roleColor?: string | null;
  selectedClass?: { name: string; icon?: string | null } | null;
  selectedBuild?: { name: string } | null;
}

export interface ActivityParty {
  id: string;
  name: string;
  status: 'ready' | 'incomplete' | 'forming';
  /** The followed character is in it. */
  isActiveCharacterParty: boolean;
  members: ActivityPartyMember[];
}

export interface ActivityLineup {
  lineupName: string;
  /** "assigned", "sitting_out" or another word, which reads as unassigned. */
  status: string;
  partyName?: string | null;
}

/** One activity as it concerns one character. Times are epoch milliseconds. */
export interface ActivityDetails {
  participantCount: number;
  responseCount: number;
  /** Why this character can't answer in the app. */
  responseUnavailableReason?: string | null;
  isMandatory: boolean;
  countsTowardAttendance?: boolean;
  checkIn: { windowStartsAt?: number | null; windowEndsAt?: number | null; isOpen: boolean };
  response?: { checkedInAt?: number | null } | null;
  partyReveal: { revealed: boolean; revealAt?: number | null };
  parties: ActivityParty[];
  lineups: ActivityLineup[];
}

/** Follows the details of an activity for the followed character. */
export function useActivityDetails(activityId: string | null): {
  details: ActivityDetails | undefined;
  /** There are no details, and none on their way. */
  failed: boolean;
} {
  const character = useFollowedCharacter();
  const { data, isError } = useLiveQuery(
    activityDetails,
    character && activityId
      ? { guildId: character.guildId, characterId: character.characterId, activityId }
      : null,
  );
  return { details: data, failed: isError && data === undefined };
}
