/** Names in a raid log are the same when their keys are equal. */
export function raidLogNameKey(name: string): string {
  return name.trim().replace(/\s+/g, ' ').normalize('NFC').toLowerCase();
}

/** The game writes a realm's name in several ways. */
export function realmKey(realm: string): string {
  return realm.replace(/[\s'-]/g, '').toLowerCase();
}

/** The name without its realm, for somebody from the realm of whoever kept the log. */
export function raidLogLocalName(name: string, recorderRealm: string | null | undefined): string {
  const home = realmKey(recorderRealm ?? '');
  if (!home) return name;
  for (let at = name.indexOf('-', 1); at > 0; at = name.indexOf('-', at + 1)) {
    if (realmKey(name.slice(at + 1)) === home) return name.slice(0, at);
  }
  return name;
}

export function recipientKey(name: string): string {
  return name.trim().toLowerCase();
}
