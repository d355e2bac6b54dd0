import type { AdmissionChoice, InGameAdmission } from '../backend/functions/admission';

export function levelAndClass({ level, className }: AdmissionChoice): string {
  return [level !== null && `Level ${level}`, className].filter(Boolean).join(' ');
}

export function whereabouts({ region, realm, guildName }: AdmissionChoice): string {
  return [region, realm, guildName ?? 'No guild'].filter(Boolean).join(' · ');
}

export function characterChoiceCaption(choice: AdmissionChoice): string {
  return [levelAndClass(choice), whereabouts(choice)].filter(Boolean).join(' · ');
}

type NamesakeChoices =
  | { kind: 'single' }
  | { kind: 'choose'; choices: { characterId: string; caption: string }[] }
  /** Nobody could tell them apart here. */
  | { kind: 'review' };

/** Whether the user can say which of several characters of one name is playing. */
export function namesakeChoices(admission: InGameAdmission | null): NamesakeChoices {
  if (!admission?.characterChoices) return { kind: 'single' };
  const choices = admission.characterChoices.map((choice) => ({
    characterId: choice.characterId,
    caption: characterChoiceCaption(choice),
  }));
  const captions = new Set(choices.map(({ caption }) => caption));
  return choices.length > 1 && captions.size === choices.length
    ? { kind: 'choose', choices }
    : { kind: 'review' };
}
