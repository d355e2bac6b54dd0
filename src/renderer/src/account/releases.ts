import notes from './release-notes.md?raw';

export interface ReleaseRecord {
  version: string;
  /** Who received it, when not everybody did. */
  audience: string | null;
  date?: string;
  notes: string[];
  changes: string[];
  /** The same changes once more, when the release sorts them. */
  groups?: { heading: string | null; changes: string[] }[];
}

const RELEASE_HEADING =
  /^### New in (\d+\.\d+\.\d+(?:-[a-zA-Z\d.-]+)?(?:\+[a-zA-Z\d.-]+)?)(?: \(([^)]+)\))?(?: · (\d{4}-\d{2}-\d{2}))?$/;

function addText(release: ReleaseRecord, text: string) {
  if (text === '' || text === '-') return;
  if (!text.startsWith('- ')) {
    release.notes.push(text);
    return;
  }
  const change = text.slice(2).trim();
  release.changes.push(change);
  release.groups?.at(-1)?.changes.push(change);
}

/** The releases that a text lists, in its order. */
export function vantorReleases(markdown: string): ReleaseRecord[] {
  const releases: ReleaseRecord[] = [];
  let current: ReleaseRecord | null = null;
  for (const line of markdown.split('\n').map((text) => text.trimEnd())) {
    const [, version, audience = null, date] = RELEASE_HEADING.exec(line) ?? [];
    const group = line.startsWith('#### ') && line.slice(5).trim();
    if (version) {
      current = { version, audience, ...(date && { date }), notes: [], changes: [] };
      releases.push(current);
    } else if (group && current) {
      const ungrouped = { heading: null, changes: [...current.changes] };
      current.groups ??= current.changes.length > 0 ? [ungrouped] : [];
      current.groups.push({ heading: group, changes: [] });
    } else if (line.startsWith('#')) {
      current = null;
    } else if (current) {
      addText(current, line.trim());
    }
  }
  return releases;
}

/** The releases that this build knows, newest first. */
export const RELEASES: readonly ReleaseRecord[] = vantorReleases(notes);

export function vantorRelease(
  releases: readonly ReleaseRecord[],
  version: string | null,
): ReleaseRecord | null {
  return releases.find((release) => release.version === version) ?? null;
}
