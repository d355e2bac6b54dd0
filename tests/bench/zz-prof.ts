import { withPlainPage } from '../support/zz-plain-page';
export function bench() {
  return withPlainPage('meter-page', { width: 480, height: 400 }, async (page) => {
    await page.locator('ol > li').nth(7).waitFor();
    const s = await page.context().newCDPSession(page);
    await page.waitForTimeout(3000);
    await s.send('Profiler.enable'); await s.send('Profiler.setSamplingInterval', { interval: 100 }); await s.send('Profiler.start'); await page.waitForTimeout(12000);
    const { profile } = await s.send('Profiler.stop');
    const nodes = new Map(profile.nodes.map((n) => [n.id, n])); const parent = new Map<number, number>();
    for (const n of profile.nodes) for (const c of n.children ?? []) parent.set(c, n.id);
    const self = new Map<string, number>(); const total = new Map<string, number>();
    profile.samples!.forEach((id, i) => { const d = profile.timeDeltas![i]! / 120000; const seen = new Set<string>(); let at: number | undefined = id; let first = true; while (at !== undefined) { const f = nodes.get(at)!.callFrame; const k = f.functionName || `(anon ${f.lineNumber})`; if (first) { self.set(k, (self.get(k) ?? 0) + d); first = false; } if (!seen.has(k)) { seen.add(k); total.set(k, (total.get(k) ?? 0) + d); } at = parent.get(at); } });
    const show = (m: Map<string, number>, n: number) => [...m].sort((a, b) => b[1] - a[1]).slice(0, n).map(([k, v]) => `${v.toFixed(3)} ${k}`).join('\n');
    console.log('SELF\n' + show(self, 40) + '\nTOTAL\n' + show(total, 110));
    return [];
  });
}
