import { type FormEvent, useState } from 'react';
import { applications } from '../../backend/functions/applications';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { Button } from '../../ui/flat/button';
import { TextArea } from '../../ui/raised/form-field';
import { Section } from '../../ui/section';
import { SegmentedControl } from '../../ui/segmented-control';
import { StatusBadge } from '../../ui/status-badge';
import { calendarDateTime } from '../../ui/time';
import type { ApplicationMessage, ApplicationRecord } from './application-records';

const MESSAGE_LIMIT = 2000;

const AUDIENCES = {
  officers: {
    choice: 'Internal note',
    label: 'Internal note',
    placeholder: 'Note for officers…',
    hint: 'Only officers who can see applications read this.',
    button: 'Add note',
  },
  applicant: {
    choice: 'Message to applicant',
    label: 'Message to the applicant',
    placeholder: 'Write to the applicant…',
    hint: 'The applicant sees this and gets a notification.',
    button: 'Send',
  },
} as const;

type Audience = keyof typeof AUDIENCES;

const AUDIENCE_OPTIONS = (['officers', 'applicant'] as const).map((value) => ({
  value,
  label: AUDIENCES[value].choice,
}));

type MessageThreadProps = { guildId: string; record: ApplicationRecord; writable: boolean };

export function MessageThread({ guildId, record, writable }: MessageThreadProps) {
  return (
    <Section title="Messages">
      {record.messages.length === 0 ? (
        <p className="px-3.5 py-3 text-muted text-xs">No messages yet.</p>
      ) : (
        <ol className="divide-y divide-border">
          {record.messages.map((message) => (
            <MessageRow key={message.id} message={message} />
          ))}
        </ol>
      )}
      {writable && <MessageForm guildId={guildId} applicationId={record.id} />}
    </Section>
  );
}

function MessageRow({ message }: { message: ApplicationMessage }) {
  const { authorName, byApplicant, isInternal, createdAt, body } = message;
  return (
    <li className="px-3.5 py-3">
      <div className="flex items-center gap-2">
        <span className="truncate font-semibold text-sm">{authorName}</span>
        {byApplicant && <StatusBadge tone="info">Applicant</StatusBadge>}
        {isInternal && <StatusBadge tone="warning">Internal note</StatusBadge>}
        <time className="ml-auto shrink-0 text-faint text-xs">{calendarDateTime(createdAt)}</time>
      </div>
      <p className="wrap-anywhere mt-0.5 select-text whitespace-pre-line text-muted text-sm">
        {body}
      </p>
    </li>
  );
}

type MessageFormProps = { guildId: string; applicationId: string };

function MessageForm({ guildId, applicationId }: MessageFormProps) {
  const [audience, setAudience] = useState<Audience>('officers');
  const [text, setText] = useState('');
  const { busy, failure, run } = useOrder(applications.addMessage, {
    about: `messages of ${applicationId}`,
    ...WORD_FOR_WORD,
    form: { text },
    onDone: () => setText(''),
  });
  const { label, placeholder, hint, button } = AUDIENCES[audience];
  const message = text.trim();

  function send(event: FormEvent) {
    event.preventDefault();
    if (!message) return;
    const isInternal = audience === 'officers';
    void run({ guildId, applicationId, message, isInternal });
  }

  return (
    <form aria-label="Add a message" className="flex flex-col gap-2.5 p-3.5" onSubmit={send}>
      <SegmentedControl
        label="Who sees it"
        value={audience}
        options={AUDIENCE_OPTIONS}
        onChange={setAudience}
      />
      <TextArea
        aria-label={label}
        placeholder={placeholder}
        rows={3}
        maxLength={MESSAGE_LIMIT}
        readOnly={busy}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <div className="flex items-center gap-3">
        {failure ? (
          <p role="alert" className="min-w-0 flex-1 text-destructive text-xs leading-5">
            {failure}
          </p>
        ) : (
          <p className="min-w-0 flex-1 text-faint text-xs leading-5">{hint}</p>
        )}
        <Button type="submit" variant="primary" disabled={busy || !message}>
          {busy ? 'Sending…' : button}
        </Button>
      </div>
    </form>
  );
}
