/** Names of characters and guilds are the same when their keys are equal. */
export function rosterNameKey(name: string): string {
  return name.trim().replace(/\s+/g, ' ').toLowerCase();
}
