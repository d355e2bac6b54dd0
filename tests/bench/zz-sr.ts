import { withBuiltPage } from '../support/built-page';
export function bench() {
  return withBuiltPage('meter-page', { width: 480, height: 400 }, async (page) => {
    await page.locator('ol > li').nth(7).waitFor();
    const s = await page.context().newCDPSession(page);
    await s.send('Performance.enable', { timeDomain: 'threadTicks' });
    await page.waitForTimeout(3000);
    const get = async () => Object.fromEntries((await s.send('Performance.getMetrics')).metrics.map((m) => [m.name, m.value]));
    const rows: Record<string, number>[] = [];
    for (let i = 0; i < 8; i++) { const a = await get(); const t = performance.now(); await page.waitForTimeout(3000); const b = await get(); const sec = (performance.now() - t) / 1000; rows.push(Object.fromEntries(['TaskDuration', 'ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration', 'LayoutCount', 'RecalcStyleCount'].map((k) => [k, (b[k]! - a[k]!) / sec]))); }
    rows.sort((a, b) => a.TaskDuration! - b.TaskDuration!);
    console.log('SR min', JSON.stringify(rows[0]), 'median', rows[4]!.TaskDuration!.toFixed(4));
    return [];
  });
}
