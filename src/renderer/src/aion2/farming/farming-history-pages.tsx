import { useMutation, useQueryClient } from '@tanstack/react-query';
import { ChevronRight, Trash2 } from 'lucide-react';
import { type FarmingSession, KINA_ITEM_ID } from '@/shared/readings/farming';
import { counted } from '../../ui/counted';
import { localFormat } from '../../ui/time';
import { compactMeterNumber } from '../meter/meter-numbers';
import { HeaderButton } from './farming-controls';
import { FarmingPage } from './farming-item-page';
import { LIST, LIST_NOTE, Loot, RateText } from './farming-loot';
import { itemRate } from './farming-rates';
import { clock, HISTORY_KEY, useFarmingHistory } from './farming-session';

const DATE_TIME = localFormat(undefined, {
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

export function sessionDate({ startedAt }: Pick<FarmingSession, 'startedAt'>) {
  return DATE_TIME.format(startedAt);
}

interface HistoryPageProps {
  onBack: () => void;
  onOpen: (startedAt: number) => void;
}

export function HistoryPage({ onBack, onOpen }: HistoryPageProps) {
  const { data: sessions, isError } = useFarmingHistory();
  function list() {
    if (isError) {
      return (
        <p role="alert" className={LIST_NOTE}>
          Past sessions unavailable. Reopen Farming.
        </p>
      );
    }
    if (sessions?.length === 0) {
      return <p className={LIST_NOTE}>Ended sessions with loot show here.</p>;
    }
    return (
      <ul aria-label="Past sessions" className={LIST}>
        {sessions?.map((session) => (
          <li key={session.startedAt}>
            <PastSession session={session} onOpen={() => onOpen(session.startedAt)} />
          </li>
        ))}
      </ul>
    );
  }
  return (
    <FarmingPage title="Past sessions" onBack={onBack}>
      {list()}
    </FarmingPage>
  );
}

function PastSession({ session, onOpen }: { session: FarmingSession; onOpen: () => void }) {
  const { character, items } = session;
  const kina = items.find(({ itemId }) => itemId === KINA_ITEM_ID)?.amount ?? 0;
  const facts = [clock(session.clock.activeMs), character?.name, counted(items.length, 'item')];
  return (
    <button
      type="button"
      className="flex w-full items-center gap-2 rounded-sm px-2 py-1 text-left text-xs transition-colors hover:bg-white/8 focus-visible:-outline-offset-2"
      onClick={onOpen}
    >
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate font-medium">{sessionDate(session)}</span>
        <span className="truncate text-2xs text-muted tabular-nums">
          {facts.filter(Boolean).join(' · ')}
        </span>
      </span>
      <span className="flex shrink-0 flex-col text-right tabular-nums">
        <span className="font-semibold">{compactMeterNumber(kina)} kina</span>
        <span className="text-2xs text-muted">
          <RateText reading={itemRate(kina, session, Date.now())} />
          /h
        </span>
      </span>
      <ChevronRight aria-hidden className="size-3.5 shrink-0 text-faint" />
    </button>
  );
}

interface PastSessionPageProps {
  startedAt: number;
  pins: readonly number[];
  onPin: (itemId: number) => void;
  onBack: () => void;
  onOpenItem: (itemId: number) => void;
}

export function PastSessionPage({
  startedAt,
  pins,
  onPin,
  onBack,
  onOpenItem,
}: PastSessionPageProps) {
  const cache = useQueryClient();
  const { data: sessions, isPending } = useFarmingHistory();
  const forget = useMutation({
    mutationFn: () => window.bvOverlay.forgetFarmingSession(startedAt),
    onSuccess: (remaining) => cache.setQueryData(HISTORY_KEY, remaining),
  });

  const session = sessions?.find((past) => past.startedAt === startedAt);
  if (!session) {
    return (
      <FarmingPage title="Session" onBack={onBack}>
        <p className={LIST_NOTE}>{isPending ? 'Loading…' : 'This session is gone.'}</p>
      </FarmingPage>
    );
  }
  const title = [sessionDate(session), clock(session.clock.activeMs), session.character?.name];
  return (
    <FarmingPage
      title={title.filter(Boolean).join(' · ')}
      onBack={onBack}
      actions={
        <HeaderButton
          label="Delete session"
          tip="Delete this session"
          disabled={forget.isPending}
          // Only from this page: the player may have gone on to another by then.
          onClick={() => forget.mutate(undefined, { onSuccess: onBack })}
        >
          <Trash2 aria-hidden />
        </HeaderButton>
      }
    >
      <Loot
        past
        session={session}
        pins={pins}
        onPin={onPin}
        onOpen={onOpenItem}
        empty="Nothing looted."
      />
    </FarmingPage>
  );
}
