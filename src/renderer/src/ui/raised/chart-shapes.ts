import type { BarMark, LineMark, Observation } from '@/lib/chart-definitions';
import type { ChartScene } from './chart-layout';

const BAR_SHARE = 0.75;
const BAR_GAP = 0.15;
const BAR_RADIUS = 3;

type Place = (along: number, across: number) => string;

const tenth = (value: number) => Math.round(value * 10) / 10;

function placeIn(horizontal: boolean): Place {
  return horizontal
    ? (along, across) => `${tenth(across)} ${tenth(along)}`
    : (along, across) => `${tenth(along)} ${tenth(across)}`;
}

/** The parts of a line between its gaps. */
function runs<Row>({ scale, observations }: LineMark<Row>, { along, across }: ChartScene<Row>) {
  const found: [along: number, across: number][][] = [];
  let open = false;
  for (const { position, value } of observations) {
    if (value !== null) {
      if (!open) found.push([]);
      found.at(-1)!.push([along(position), across[scale]!(value)]);
    }
    open = value !== null;
  }
  return found;
}

export function linePaths<Row>(mark: LineMark<Row>, scene: ChartScene<Row>) {
  const place = placeIn(scene.definition.horizontal);
  const base = scene.across[mark.scale]!(0);
  let line = '';
  let area = '';
  let dots = '';
  for (const run of runs(mark, scene)) {
    const [[first], last] = [run[0]!, run.at(-1)!];
    let path = '';
    let before = run[0]![1];
    for (const [along, across] of run) {
      const at = place(along, across);
      path += mark.step ? `L${place(along, before)}L${at}` : `L${at}`;
      before = across;
      // A line without length, whose round ends make a dot.
      if (mark.points) dots += `M${at}L${at}`;
    }
    line += `M${place(...run[0]!)}${path}`;
    if (mark.type === 'area') area += `M${place(first, base)}${path}L${place(last[0], base)}Z`;
  }
  return { line, area, dots };
}

/**
 * A bar with two round corners at its outer end. The commands are the same for every bar, so that
 * one can turn into another.
 */
function barPath(
  place: Place,
  from: number,
  thickness: number,
  base: number,
  end: number,
  round: boolean,
) {
  const to = from + thickness;
  const radius = round ? Math.min(BAR_RADIUS, thickness / 2, Math.abs(end - base)) : 0;
  const shoulder = end + Math.sign(base - end) * radius;
  return [
    `M${place(from, base)}L${place(from, shoulder)}`,
    `Q${place(from, end)} ${place(from + radius, end)}L${place(to - radius, end)}`,
    `Q${place(to, end)} ${place(to, shoulder)}L${place(to, base)}Z`,
  ].join('');
}

export interface Bar<Row> {
  observation: Observation<Row>;
  path: string;
}

export function bars<Row>(mark: BarMark<Row>, scene: ChartScene<Row>): Bar<Row>[] {
  const { groups, stacked, maxThickness } = mark;
  const { definition, along, area } = scene;
  const across = scene.across[mark.scale]!;
  const place = placeIn(definition.horizontal);
  const length = definition.horizontal ? area.height : area.width;
  const room = (scene.step || length / Math.max(1, groups[0]?.length ?? 0)) * BAR_SHARE;
  const beside = stacked ? 1 : groups.length;
  const thickness = Math.min(maxThickness, room / (beside + (beside - 1) * BAR_GAP));
  const pitch = thickness * (1 + BAR_GAP);
  const first = -(thickness + pitch * (beside - 1)) / 2;

  return groups.flatMap((group, series) =>
    group.flatMap((observation, row) => {
      const { position, value } = observation;
      if (!value) return [];
      const sameSide = (other: Observation<Row>[]) => {
        const amount = other[row]?.value ?? 0;
        return amount * value > 0 ? amount : 0;
      };
      const below = stacked
        ? groups.slice(0, series).reduce((sum, other) => sum + sameSide(other), 0)
        : 0;
      const outermost = !stacked || groups.slice(series + 1).every((other) => !sameSide(other));
      const from = along(position) + first + (stacked ? 0 : series * pitch);
      const path = barPath(place, from, thickness, across(below), across(below + value), outermost);
      return { observation, path };
    }),
  );
}
