interface TalentTreeName {
  key: string;
  name: string;
}

/** Games and profiles write one tree in many ways: "Beast Mastery", "beast_mastery". */
export function treeIdentity(name: string): string {
  return name
    .trim()
    .toLowerCase()
    .replace(/[\s_-]+/g, '');
}

/** The keys of the trees that a stored value names, alone or in a list. */
export function selectedTalentTrees(
  value: unknown,
  trees: readonly TalentTreeName[],
): ReadonlySet<string> {
  const find = (text: string) => {
    const identity = treeIdentity(text);
    return trees.find(
      ({ key, name }) => treeIdentity(key) === identity || treeIdentity(name) === identity,
    );
  };
  const entries: unknown[] = Array.isArray(value) ? value : [value];
  const found = entries.flatMap((entry) => {
    if (typeof entry !== 'string') return [];
    // Some were stored with what follows the tree, as in "fire-mage".
    return find(entry) ?? find(entry.replace(/-[^-]+$/, '')) ?? [];
  });
  return new Set(found.map(({ key }) => key));
}
