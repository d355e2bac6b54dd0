/** The wind tunnel's size, with the vane in its middle. */
export const FIELD = { width: 2560, height: 640, vane: 76 };

const SPACING = 12;
/** Lines on either side of the vane. */
const REACH = 25;

/** Where a line that comes in at this height passes the vane: ideal flow around a cylinder. */
function deflected(height: number, x: number) {
  const radius = FIELD.vane ** 2;
  let near = Math.max(height, Math.sqrt(Math.max(0, radius - x * x)));
  let far = height + FIELD.vane;
  for (let round = 0; round < 16; round += 1) {
    const middle = (near + far) / 2;
    if (middle * (1 - radius / (x * x + middle * middle)) < height) near = middle;
    else far = middle;
  }
  return (near + far) / 2;
}

/** Behind the vane the lines begin to swing, most of all those that passed close by. */
function wake(height: number, x: number) {
  if (x <= 0) return 0;
  const rise = 1 - Math.exp(-((x / 380) ** 2));
  const closeness = Math.exp(-((height / 150) ** 2));
  return 30 * rise * closeness * Math.sin(x / 78 - 0.9) * Math.exp(-x / 1700);
}

/** Few points where the line is nearly straight, many where it bends around the vane. */
function* positions() {
  const end = FIELD.width / 2;
  for (let x = -end; x <= end; x += Math.abs(x) < 150 ? 5 : 18) yield x;
}

function streamline(row: number) {
  const height = (Math.abs(row) - 0.5) * SPACING;
  const points = Array.from(positions(), (x) => {
    const y = Math.sign(row) * deflected(height, x) + wake(height, x);
    return `${x} ${y.toFixed(1)}`;
  });
  // An even comb of lines looks ruled; real smoke has strands.
  const strand = Math.abs(row) === 1 ? 1 : 0.64 + 0.36 * Math.sin(row * 2.4) * Math.cos(row * 0.7);
  const fade = (1 - (Math.abs(row) - 1) / REACH) ** 1.4;
  return { path: `M${points.join('L')}`, strength: strand * fade };
}

/** From the top down. */
export function streamlines() {
  const rows = Array.from({ length: 2 * REACH + 1 }, (_, index) => index - REACH);
  return rows.filter((row) => row !== 0).map(streamline);
}
