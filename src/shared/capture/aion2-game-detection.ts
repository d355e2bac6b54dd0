export interface GameConnections {
  endpoints: { address: string; port: number }[];
  state: 'found' | 'none' | 'unavailable' | 'not-checked';
  /** There were more than are listed. */
  truncated: boolean;
}

/** What can be told about the player's Aion 2 without asking the game. */
export interface Aion2GameDetection {
  connections: GameConnections;
  game: 'running' | 'not-running' | 'unavailable';
  launcher: 'steam' | 'unknown';
  service: 'global-candidate' | 'unknown';
  /** Nothing on this machine tells it. */
  serverRegion: null;
}
