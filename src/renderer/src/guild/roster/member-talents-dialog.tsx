import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { battleNetTalents } from '@/lib/wow-talents/battle-net-talents';
import { WOW_FOREVER_REVISION } from '@/lib/wow-talents/game-rules';
import { talentCatalogQuery } from '@/lib/wow-talents/talent-catalog-query';
import type { MemberDirectoryEntry } from '../../backend/functions/members';
import { retryUnlessRefused, useAnswerOf } from '../../backend/use-answer';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { useNowMinute } from '../../ui/hooks/use-now';
import { timeAgo } from '../../ui/time';
import { memberTalentPicks, talentClass } from './member-talent-picks';
import { TalentTrees, TalentTreesSkeleton } from './talent-trees';

const TALENT_PICKS_STALE_MS = 300_000;

type MemberTalentsDialogProps = {
  guildId: string;
  viewerCharacterId: string;
  entry: MemberDirectoryEntry;
  /** When Battle.net was asked about the member. */
  fetchedAt: number | null;
  onClose: () => void;
};

function useMemberTalents({ guildId, viewerCharacterId, entry }: MemberTalentsDialogProps) {
  const { characterName, characterClass, characterLevel } = entry;
  const classSlug = talentClass(characterClass);
  const picks = useAnswerOf(
    useQuery({
      queryKey: ['vantor', 'roster-talent-picks', guildId, viewerCharacterId, characterName],
      queryFn: () => memberTalentPicks(guildId, viewerCharacterId, characterName),
      enabled: classSlug !== null,
      staleTime: TALENT_PICKS_STALE_MS,
      refetchOnWindowFocus: false,
      retry: retryUnlessRefused,
    }),
  );
  const catalog = useAnswerOf(
    useQuery({
      ...talentCatalogQuery(WOW_FOREVER_REVISION, classSlug ?? ''),
      enabled: classSlug !== null && !!picks.value?.length,
    }),
  );
  const matching =
    picks.value && catalog.value
      ? { catalog: catalog.value, ...battleNetTalents(catalog.value, picks.value, characterLevel) }
      : null;
  return { classSlug, picks, catalog, matching };
}

export function MemberTalentsDialog(props: MemberTalentsDialogProps) {
  const { entry, fetchedAt, onClose } = props;
  const { classSlug, picks, catalog, matching } = useMemberTalents(props);
  const now = useNowMinute();
  const updated = fetchedAt === null ? null : `Battle.net updated ${timeAgo(fetchedAt, now)}`;
  const failed = [picks, catalog].flatMap((answer) =>
    !answer.known && answer.failed ? answer : [],
  );
  const drawn = matching && matching.matched > 0;

  function body() {
    if (!classSlug) {
      return <Message>Brevane has no talent trees for this character's class yet.</Message>;
    }
    if (failed.length > 0) {
      return (
        <Message>
          <p>Couldn't load talents.</p>
          <Button
            size="sm"
            className="mt-3"
            onClick={() => {
              for (const { retry } of failed) retry();
            }}
          >
            Try again
          </Button>
        </Message>
      );
    }
    if (matching && drawn) {
      return (
        <>
          {matching.unmatched > 0 && (
            <p className="border-b px-5 py-2.5 text-warning text-xs leading-5">
              {matching.unmatched === 1
                ? "1 talent couldn't be matched to these trees and isn't shown."
                : `${matching.unmatched} talents couldn't be matched to these trees and aren't shown.`}
            </p>
          )}
          <TalentTrees catalog={matching.catalog} allocation={matching.allocation} />
        </>
      );
    }
    if (picks.known && (!picks.value?.length || catalog.known)) {
      const strangers = matching?.unmatched ?? 0;
      return (
        <Message>
          {strangers > 0
            ? `None of the ${strangers} talents Battle.net lists matched these trees.`
            : `Battle.net lists no talents for ${entry.characterName}.`}
          {updated && ` ${updated}.`}
        </Message>
      );
    }
    return <TalentTreesSkeleton />;
  }

  return (
    <Dialog
      size="lg"
      title={entry.characterName}
      hint={drawn && ['What the character has picked in game', updated].filter(Boolean).join(' · ')}
      onClose={onClose}
    >
      {body()}
    </Dialog>
  );
}

export function Message({ children }: { children: ReactNode }) {
  return <div className="px-5 py-6 text-muted text-sm leading-6">{children}</div>;
}
