import { Plus } from 'lucide-react';
import { Suspense } from 'react';
import { Button } from '../ui/button';
import { Panel, SectionHeader } from '../ui/section';
import { admissionPrompt, SCREENS } from './screens';
import { useWorkspace } from './workspace-view';

/** The home of an account that has no character yet. */
export function FirstCharacter() {
  const workspace = useWorkspace();
  const games = SCREENS['new-character']?.(workspace);
  return (
    <div className="flex max-w-xl flex-col gap-6">
      <div>
        <h2 className="font-display font-semibold text-2xl">Add your character</h2>
        <p className="mt-1 text-pretty text-muted">
          Brevane follows one character at a time. Start with the one you play most.
        </p>
      </div>
      <Suspense>{admissionPrompt(workspace)}</Suspense>
      {games ? (
        <section aria-label="Choose a game" className="flex flex-col gap-2.5">
          <SectionHeader title="Which game do you play?" />
          <Panel>{games}</Panel>
        </section>
      ) : (
        <Button variant="primary" className="self-start" onClick={() => workspace.addCharacter()}>
          <Plus aria-hidden className="size-4" />
          Add a character
        </Button>
      )}
    </div>
  );
}
