import { type FormEvent, useId, useState } from 'react';
import { type GuideHandoff, guideHandoff } from '@/shared/guide-handoff';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { Input } from '../ui/raised/input';
import { GuideFlow } from './guide-flow';

interface ImportGuideProps {
  onOpen: (handoff: GuideHandoff) => void;
  onLeave: () => void;
  error: string | null;
  onError: (error: string) => void;
}

/** Opens a guide by the link that the web app gives for it. */
export function ImportGuide({ onOpen, onLeave, error, onError }: ImportGuideProps) {
  const [link, setLink] = useState('');
  const formId = useId();
  const linkId = useId();

  function submit(event: FormEvent) {
    event.preventDefault();
    const handoff = guideHandoff(link);
    if (handoff) onOpen(handoff);
    else onError('This desktop guide link is invalid.');
  }

  return (
    <GuideFlow
      title="Import guide"
      steps={['Guide']}
      step={0}
      onBack={onLeave}
      onCancel={onLeave}
      action={
        <Button type="submit" form={formId} variant="primary" disabled={!link.trim()}>
          Open guide
        </Button>
      }
    >
      <form id={formId} className="flex flex-col gap-1.5" onSubmit={submit}>
        <label htmlFor={linkId} className="font-medium text-sm">
          Desktop guide link
        </label>
        <Input
          id={linkId}
          autoComplete="off"
          spellCheck={false}
          placeholder="Paste the link from a web build"
          value={link}
          onChange={(event) => setLink(event.currentTarget.value)}
        />
        <Failure className="text-sm">{error}</Failure>
      </form>
    </GuideFlow>
  );
}
