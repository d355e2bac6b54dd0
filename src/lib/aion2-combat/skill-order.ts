interface Skill {
  skillCode: number;
  damage: number;
}

interface SkillOrder<Column extends string> {
  column: 'name' | Column;
  descending: boolean;
}

/** Skills in the order of a table's column. Those without a figure come last either way. */
export function orderedSkills<Row extends Skill, Column extends string>(
  rows: readonly Row[],
  { column, descending }: SkillOrder<Column>,
  figureOf: (row: Row, column: Column) => number | null,
  nameOf: (skillCode: number) => string,
): Row[] {
  const direction = descending ? -1 : 1;
  if (column === 'name') {
    return rows.toSorted(
      (one, other) => direction * nameOf(one.skillCode).localeCompare(nameOf(other.skillCode)),
    );
  }
  return rows.toSorted((one, other) => {
    const mine = figureOf(one, column as Column);
    const theirs = figureOf(other, column as Column);
    if (mine === null || theirs === null) return Number(mine === null) - Number(theirs === null);
    return direction * (mine - theirs) || other.damage - one.damage;
  });
}
