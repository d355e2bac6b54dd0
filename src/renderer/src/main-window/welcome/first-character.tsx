import { SectionHeader } from '../../ui/section';
import { ExtraFrame } from '../screen-frame';
import { admissionPrompt, gameChoices } from '../screens';

/** The home of an account that has no character yet. */
export function FirstCharacter() {
  return (
    <div className="mx-auto flex w-full max-w-4xl flex-col gap-6 pt-[6vh]">
      <div>
        <h2 className="font-bold font-display text-3xl">Add your character</h2>
        <p className="mt-1.5 text-pretty text-base text-muted">
          Brevane follows one character at a time. Start with the one you play most.
        </p>
      </div>
      <ExtraFrame screen={admissionPrompt} />
      <section aria-label="Choose a game" className="flex flex-col gap-2.5">
        <SectionHeader title="Which game do you play?" />
        <div className="bv-card grid grid-cols-2 divide-x divide-border overflow-hidden rounded-2xl">
          <ExtraFrame screen={gameChoices} />
        </div>
      </section>
    </div>
  );
}
