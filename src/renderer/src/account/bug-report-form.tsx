import { Check } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { VantorBridge } from '@/bridge/api';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';

const MIN_LENGTH = 10;
const MAX_LENGTH = 2000;

type Status = 'idle' | 'saving' | 'saved' | 'cancelled' | 'failed';

const STATUS_LINES: Record<Status, string> = {
  idle: '',
  saving: 'Choose where to save the report.',
  saved: 'Report saved.',
  cancelled: 'Save cancelled. Your description is kept.',
  failed: 'Could not save the report. Your description is kept. Try again.',
};

const CONTENTS = [
  'Your description',
  'App version and recent diagnostics',
  'Up to 2 MiB of game data captured while damage tracking runs, including character names, game identifiers and in-game text. Signing out or closing Vantor clears it.',
];

type StepState = 'current' | 'done' | 'upcoming';

const MARKER_CLASS: Record<StepState, string> = {
  current: 'bg-primary text-primary-foreground',
  done: 'bg-success/15 text-success',
  upcoming: 'bg-control text-muted',
};

type StepProps = { number: number; state: StepState; title: ReactNode; children: ReactNode };

export function Step({ number, state, title, children }: StepProps) {
  return (
    <li aria-current={state === 'current' ? 'step' : undefined} className="flex gap-3">
      <span
        className={cn(
          'grid size-5 shrink-0 place-items-center rounded-full font-semibold text-[0.6875rem] transition-colors',
          MARKER_CLASS[state],
        )}
      >
        {state === 'done' ? <Check role="img" aria-label="Done" className="size-3" /> : number}
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div className={cn('font-medium text-sm', state === 'upcoming' && 'text-muted')}>
          {title}
        </div>
        {children}
      </div>
    </li>
  );
}

type BugReportFormProps = {
  bridge: Pick<VantorBridge, 'saveBugReport'>;
  /** Opens the support chat. */
  onGetHelp: () => unknown;
};

/** Nothing leaves this computer: the user hands over the saved file. */
export function BugReportForm({ bridge, onGetHelp }: BugReportFormProps) {
  const [description, setDescription] = useState('');
  const [status, setStatus] = useState<Status>('idle');
  const [contentsShown, setContentsShown] = useState(false);
  const [helpFailed, setHelpFailed] = useState(false);
  const help = useRef<HTMLButtonElement>(null);
  const id = useId();

  const ready = description.trim().length >= MIN_LENGTH;
  const saving = status === 'saving';
  const saved = status === 'saved';

  async function save(event: FormEvent) {
    event.preventDefault();
    if (saving || !ready) return;
    setStatus('saving');
    try {
      const outcome = await bridge.saveBugReport(description);
      flushSync(() => setStatus(outcome));
      if (outcome === 'saved') help.current?.focus();
    } catch {
      setStatus('failed');
    }
  }

  async function getHelp() {
    setHelpFailed(false);
    try {
      await onGetHelp();
    } catch {
      setHelpFailed(true);
    }
  }

  return (
    <form onSubmit={save}>
      <ol className="flex flex-col gap-5">
        <Step
          number={1}
          state={ready ? 'done' : 'current'}
          title={<label htmlFor={`${id}-text`}>What went wrong?</label>}
        >
          <textarea
            id={`${id}-text`}
            aria-describedby={`${id}-hint`}
            required
            minLength={MIN_LENGTH}
            maxLength={MAX_LENGTH}
            rows={3}
            readOnly={saving}
            placeholder="What were you doing, and what happened?"
            className="w-full resize-y rounded-lg border border-input bg-control px-3 py-2 text-sm read-only:opacity-50"
            value={description}
            onChange={(event) => {
              setDescription(event.target.value);
              setStatus('idle');
            }}
          />
          <p id={`${id}-hint`} className="text-faint text-xs empty:hidden">
            {description !== '' &&
              !ready &&
              `Add a little more detail, at least ${MIN_LENGTH} characters.`}
          </p>
        </Step>
        <Step
          number={2}
          state={saved ? 'done' : ready ? 'current' : 'upcoming'}
          title="Save the report"
        >
          <p className="text-muted text-xs leading-5">
            The file includes recent game data, which can show character names and in-game text.
            Nothing is uploaded.{' '}
            <button
              type="button"
              aria-expanded={contentsShown}
              aria-controls={contentsShown ? `${id}-contents` : undefined}
              className="rounded-xs underline underline-offset-2 transition-colors hover:text-foreground"
              onClick={() => setContentsShown(!contentsShown)}
            >
              What's in it?
            </button>
          </p>
          {contentsShown && (
            <ul
              id={`${id}-contents`}
              className="flex list-disc flex-col gap-1 pl-4 text-muted text-xs"
            >
              {CONTENTS.map((part) => (
                <li key={part}>{part}</li>
              ))}
            </ul>
          )}
          <Outcome text={STATUS_LINES[status]} warning={status === 'failed'}>
            <Button
              type="submit"
              size="sm"
              variant={saved ? 'outline' : 'primary'}
              disabled={!ready}
              aria-disabled={saving || undefined}
              aria-busy={saving || undefined}
              className={saving ? 'cursor-wait opacity-50' : undefined}
            >
              {saving ? 'Saving…' : 'Save report'}
            </Button>
          </Outcome>
        </Step>
        <Step number={3} state={saved ? 'current' : 'upcoming'} title="Send it to us on Discord">
          <p className="text-muted text-xs">Open a support ticket and attach the file.</p>
          <Outcome text={helpFailed ? 'Could not open Discord. Try again.' : ''} warning>
            <Button
              ref={help}
              size="sm"
              variant={saved ? 'primary' : 'outline'}
              onClick={() => void getHelp()}
            >
              Open Discord
            </Button>
          </Outcome>
        </Step>
      </ol>
    </form>
  );
}

/** A button, and beside it what became of the press. */
function Outcome({
  text,
  warning,
  children,
}: {
  text: string;
  warning: boolean;
  children: ReactNode;
}) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
      {children}
      <p role="status" className={cn('text-xs', warning ? 'text-warning' : 'text-muted')}>
        {text}
      </p>
    </div>
  );
}
