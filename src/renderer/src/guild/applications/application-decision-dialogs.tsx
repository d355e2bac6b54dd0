import { type ReactNode, useState } from 'react';
import { applications } from '../../backend/functions/applications';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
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

interface ApplicationDialogProps {
  guildId: string;
  record: ApplicationRecord;
  onClose: () => void;
}

interface ReviewDialogProps extends ApplicationDialogProps {
  decision: Decision;
}

export function ReviewDialog({ guildId, record, decision, onClose }: ReviewDialogProps) {
  const { id: applicationId } = record;
  // An application is decided or deleted once, from whatever dialog.
  const options = { about: applicationId, ...WORD_FOR_WORD, onDone: onClose };
  const review = useOrder(applications.review, options);
  const promote = useOrder(applications.promote, options);
  const { busy } = review;
  const failure = review.failure ?? promote.failure;
  const running = decision === 'promote' ? promote.running : review.running?.action === decision;
  const [text, setText] = useState('');
  const { title, button, saving, field, variant } = DECISION[decision];

  function decide() {
    const application = { guildId, applicationId };
    const written = text.trim();
    const notes = written && { notes: written };
    if (decision === 'promote') return promote.run({ ...application, ...notes });
    return review.run({
      ...application,
      action: decision,
      ...(decision === 'reject' ? written && { rejectionReason: written } : notes),
    });
  }

  return (
    <Dialog
      title={title}
      hint={applicantLine(record)}
      onClose={onClose}
      footer={
        <DialogFooter failure={failure} busy={busy} onCancel={onClose}>
          <Button variant={variant} disabled={busy} onClick={() => void decide()}>
            {running ? saving : button}
          </Button>
        </DialogFooter>
      }
    >
      <WrittenText
        label={field}
        hint="(optional)"
        rows={3}
        maxLength={1000}
        busy={busy}
        value={text}
        onChange={setText}
      />
      <Consequences>{decisionConsequences(decision, record)}</Consequences>
    </Dialog>
  );
}

interface DeleteApplicationDialogProps extends ApplicationDialogProps {
  /** Also when the dialog is closed by then. */
  onDeleted: () => void;
}

export function DeleteApplicationDialog(props: DeleteApplicationDialogProps) {
  const { guildId, record, onClose, onDeleted } = props;
  const { id: applicationId, applicantName } = record;
  const { busy, running, failure, run } = useOrder(applications.remove, {
    about: applicationId,
    ...WORD_FOR_WORD,
    onceDone: onDeleted,
    onDone: onClose,
  });
  const [text, setText] = useState('');

  function remove() {
    const reason = text.trim();
    void run({ guildId, applicationId, ...(reason && { reason }) });
  }

  return (
    <Dialog
      size="sm"
      title={`Delete ${applicantName}'s application?`}
      hint="This can't be undone."
      onClose={onClose}
      footer={
        <DialogFooter failure={failure} busy={busy} onCancel={onClose}>
          <Button variant="destructive" disabled={busy} onClick={remove}>
            {running ? 'Deleting…' : 'Delete'}
          </Button>
        </DialogFooter>
      }
    >
      <WrittenText
        label="Reason"
        hint="(optional, kept in the audit log)"
        rows={2}
        maxLength={500}
        busy={busy}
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
