import { selectedTalentTrees } from '../wow-talent-trees';

interface Specialization {
  value: string;
  label: string;
}

/** Which of a class's specializations a ranked character is shown with. */
export function rankedSpecialization<Known extends Specialization>(
  specializations: readonly Known[],
  selected: unknown,
): Known | null {
  const trees = specializations.map(({ value, label }) => ({ key: value, name: label }));
  const keys = selectedTalentTrees(selected, trees);
  return specializations.find(({ value }) => keys.has(value)) ?? null;
}
