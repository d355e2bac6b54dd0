import { withBuiltPage } from '../support/built-page';
const VARIANTS = JSON.parse(process.env.VARIANTS ?? '["0"]') as string[];
export function bench() {
  return withBuiltPage('meter-page', { width: 480, height: 400 }, async (page) => {
    await page.locator('ol > li').nth(7).waitFor();
    const s = await page.context().newCDPSession(page);
    await s.send('Performance.enable', { timeDomain: 'threadTicks' });
    await page.waitForTimeout(3000);
    const get = async () => Object.fromEntries((await s.send('Performance.getMetrics')).metrics.map((m) => [m.name, m.value]));
    const found = VARIANTS.map(() => [] as number[]); const styles = VARIANTS.map(() => 0);
    for (let i = 0; i < 10; i++) for (const [v, code] of VARIANTS.entries()) {
      await page.evaluate(code); await page.waitForTimeout(300);
      const a = await get(); const t = performance.now(); await page.waitForTimeout(3000); const b = await get(); const sec = (performance.now() - t) / 1000;
      found[v]!.push((b.TaskDuration! - a.TaskDuration!) / sec); styles[v]! += (b.RecalcStyleCount! - a.RecalcStyleCount!) / sec / 10;
    }
    VARIANTS.forEach((code, v) => { const f = found[v]!.sort((x, y) => x - y); console.log('SR', code.slice(0, 50).padEnd(50), 'min', f[0]!.toFixed(4), 'q1', f[2]!.toFixed(4), 'median', f[5]!.toFixed(4), 'styles/s', styles[v]!.toFixed(1)); });
    return [];
  });
}
