import { ask } from '../backend/door';
import {
  type GuildPanel,
  guildPanel,
  type MemberDetails,
  type PanelMember,
} from '../backend/functions/guild-panel';

type Viewer = { guildId: string; characterId: string };

/** A guild as one of its characters sees it. */
export type GuildPanelSource = GuildPanel & { members: PanelMember[] };

export async function guildPanelSource({
  now,
  ...viewer
}: Viewer & { now: number }): Promise<GuildPanelSource> {
  const [panel, members] = await Promise.all([
    ask(guildPanel.data, { ...viewer, now, includeMembers: false }),
    ask(guildPanel.roster, viewer),
  ]);
  return { ...panel, members };
}

const PAGE_SIZE = 100;

/** What the guild's long lists say of each member, as far as so many pages go. */
export async function* memberDetails(
  viewer: Viewer,
  mostPages: number,
): AsyncGenerator<MemberDetails> {
  let cursor: string | null = null;
  for (let read = 0; read < mostPages; read += 1) {
    const paginationOpts = { numItems: PAGE_SIZE, cursor };
    const page: { rows: MemberDetails[]; next: string | null } = await ask(
      guildPanel.memberDetails,
      { ...viewer, paginationOpts },
    );
    yield* page.rows;
    if (page.next === null) return;
    cursor = page.next;
  }
}
