/** Who plays WoW Forever right now, as far as the game has said. */
export interface WowForeverSession {
  characterName: string | null;
  level: number | null;
}
