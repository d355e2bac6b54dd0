import { withBuiltPage } from '../support/built-page';
import type { Figure } from '../support/figure';

const FRAME_MS = 1000 / 60;
const DRAWINGS = 30;
const MOVES = 120;

interface ChartPage {
  draw(): number;
  late: number;
  moves: number;
}

/** Counts the frames that show something else than the place of the pointer. */
function watchPointer() {
  const page = window as unknown as ChartPage;
  const chart = document.querySelector('[role="application"]')!;
  page.late = 0;
  page.moves = 0;
  chart.addEventListener('pointermove', (event) => {
    const { clientX } = event as PointerEvent;
    page.moves += 1;
    // The browser hands over moves right before it draws, so this runs in the same frame.
    requestAnimationFrame(() => {
      const marker = chart.querySelector('[style*="left"]')?.getBoundingClientRect();
      if (!marker || Math.abs(marker.x + marker.width / 2 - clientX) > 2) page.late += 1;
    });
  });
}

/** A line that follows the pointer: the least that a chart's marker can cost. */
const PLAIN_MARKER = `<body style="margin:0;height:400px"><i style="position:fixed;inset:0 auto 0 0;width:1px"></i>
<script>onpointermove = ({ clientX }) => {
  document.querySelector('i').style.transform = 'translateX(' + clientX + 'px)';
}</script>`;

export function bench(): Promise<Figure[]> {
  return withBuiltPage('chart-page', { width: 1280, height: 400 }, async (page) => {
    const drawings: number[] = [];
    for (let run = 0; run < DRAWINGS; run += 1) {
      drawings.push(await page.evaluate(() => (window as unknown as ChartPage).draw()));
    }
    await page.evaluate(watchPointer);
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000;
    };
    async function pointerWork() {
      const before = await worked();
      for (let move = 0; move < MOVES; move += 1) await page.mouse.move(100 + move * 9, 150);
      return (await worked()) - before;
    }
    const work = await pointerWork();
    const { late, moves } = await page.evaluate(() => {
      const { late, moves } = window as unknown as ChartPage;
      return { late, moves };
    });
    await page.setContent(PLAIN_MARKER);
    const plain = await pointerWork();
    // Whatever else the machine does can only add to the time of a drawing.
    return [
      {
        name: 'chart of a ten-minute fight with eight series, frames to draw it',
        value: Math.min(...drawings) / FRAME_MS,
        limit: 0.6,
      },
      {
        name: `chart, ${moves} moves of the pointer against a line that follows them`,
        value: work / plain,
        limit: 10,
      },
      { name: 'chart, moves of the pointer shown a frame late', value: late, limit: 0 },
    ];
  });
}
