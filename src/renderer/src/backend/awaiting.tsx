import { refusalMessage } from '@/lib/error-message-utils';
import { PageSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import type { Answer } from './use-answer';

interface AwaitingProps {
  answer: Extract<Answer<unknown>, { known: false }>;
  /** What is loading, for those who can't see the outline. */
  label: string;
  /** How many rows each section is going to have. */
  sections?: number[];
  /** What couldn't be loaded, as a sentence without its end. */
  failure: string;
  /** Offers another try. */
  again?: boolean;
}

/** Stands where an answer will be, or says that there is none. */
export function Awaiting({ answer, label, sections, failure, again }: AwaitingProps) {
  if (answer.failed) {
    const reason = refusalMessage(answer.cause);
    const onRetry = again ? answer.retry : undefined;
    return <LoadFailure title={failure} reason={reason} onRetry={onRetry} />;
  }
  return <PageSkeleton label={label} sections={sections} />;
}
