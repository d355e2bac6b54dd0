import { useConvex } from 'convex/react';
import { type ReactNode, useState } from 'react';
import { useSingleCall } from '../../backend/use-single-call';
import { DialogFooter } from '../../ui/dialog-footer';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { FormField, TextArea } from '../../ui/raised/form-field';
import {
  applicantLine,
  DECISION,
  type Decision,
  decisionConsequences,
} from './application-decisions';
import type { ApplicationRecord } from './application-records';
import {
  hardDeleteApplication,
  promoteWaitlistedApplication,
  reviewApplication,
} from './backend-functions';

interface ApplicationDialogProps {
  guildId: string;
  record: ApplicationRecord;
  onClose: () => void;
  /** Also runs when the dialog was closed before the answer came. */
  onDone: () => void;
}

/** An application is decided or deleted once, from whatever dialog. */
function useDecision({ id }: ApplicationRecord) {
  return useSingleCall<Decision | 'delete'>(['application', id]);
}

export function ReviewDialog({
  guildId,
  record,
  decision,
  onClose,
  onDone,
}: ApplicationDialogProps & { decision: Decision }) {
  const backend = useConvex();
  const { running, failure, run } = useDecision(record);
  const [text, setText] = useState('');
  const { title, button, saving, field, variant } = DECISION[decision];

  function send() {
    const application = { guildId, applicationId: record.id };
    const written = text.trim();
    const notes = written && { notes: written };
    if (decision === 'promote') {
      return backend.mutation(promoteWaitlistedApplication, { ...application, ...notes });
    }
    return backend.mutation(reviewApplication, {
      ...application,
      action: decision,
      ...(decision === 'reject' ? written && { rejectionReason: written } : notes),
    });
  }

  async function decide() {
    if (await run(decision, send)) onDone();
  }

  return (
    <Dialog
      title={title}
      hint={applicantLine(record)}
      onClose={onClose}
      footer={
        <DialogFooter failure={failure} busy={running !== null} onCancel={onClose}>
          <Button variant={variant} disabled={running !== null} onClick={() => void decide()}>
            {running === decision ? saving : button}
          </Button>
        </DialogFooter>
      }
    >
      <WrittenText
        label={field}
        hint="(optional)"
        rows={3}
        maxLength={1000}
        busy={running !== null}
        value={text}
        onChange={setText}
      />
      <Consequences>{decisionConsequences(decision, record)}</Consequences>
    </Dialog>
  );
}

export function DeleteApplicationDialog({
  guildId,
  record,
  onClose,
  onDone,
}: ApplicationDialogProps) {
  const backend = useConvex();
  const { running, failure, run } = useDecision(record);
  const [text, setText] = useState('');
  const { id: applicationId, applicantName } = record;

  async function remove() {
    const reason = text.trim();
    const deleted = await run('delete', () =>
      backend.mutation(hardDeleteApplication, {
        guildId,
        applicationId,
        ...(reason && { reason }),
      }),
    );
    if (deleted) onDone();
  }

  return (
    <Dialog
      size="sm"
      title={`Delete ${applicantName}'s application?`}
      hint="This can't be undone."
      onClose={onClose}
      footer={
        <DialogFooter failure={failure} busy={running !== null} onCancel={onClose}>
          <Button variant="destructive" disabled={running !== null} onClick={() => void remove()}>
            {running === 'delete' ? 'Deleting…' : 'Delete'}
          </Button>
        </DialogFooter>
      }
    >
      <WrittenText
        label="Reason"
        hint="(optional, kept in the audit log)"
        rows={2}
        maxLength={500}
        busy={running !== null}
        value={text}
        onChange={setText}
      />
      <Consequences>Removes {applicantName}'s application and its messages for good.</Consequences>
    </Dialog>
  );
}

interface WrittenTextProps {
  label: string;
  hint: string;
  rows: number;
  maxLength: number;
  busy: boolean;
  value: string;
  onChange: (text: string) => void;
}

function WrittenText({ label, hint, busy, onChange, ...box }: WrittenTextProps) {
  return (
    <FormField label={label} hint={hint} className="px-5 py-4">
      <TextArea {...box} readOnly={busy} onChange={({ target }) => onChange(target.value)} />
    </FormField>
  );
}

function Consequences({ children }: { children: ReactNode }) {
  return (
    <p className="wrap-anywhere border-t px-5 py-4 text-muted text-xs leading-5">{children}</p>
  );
}
