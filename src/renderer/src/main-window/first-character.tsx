import { Panel, SectionHeader } from '../ui/section';
import { ExtraFrame } from './screen-frame';
import { admissionPrompt, gameChoices } from './screens';

/** The home of an account that has no character yet. */
export function FirstCharacter() {
  return (
    <div className="flex max-w-xl flex-col gap-6">
      <div>
        <h2 className="font-display font-semibold text-2xl">Add your character</h2>
        <p className="mt-1 text-pretty text-muted">
          Brevane follows one character at a time. Start with the one you play most.
        </p>
      </div>
      <ExtraFrame screen={admissionPrompt} />
      <section aria-label="Choose a game" className="flex flex-col gap-2.5">
        <SectionHeader title="Which game do you play?" />
        <Panel>
          <ExtraFrame screen={gameChoices} />
        </Panel>
      </section>
    </div>
  );
}
