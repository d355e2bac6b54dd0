/** The rows of each reservation revision, which the backend takes one at a time. */
export function raidAwardBatches<Row extends { revision: number | null }>(
  rows: readonly Row[],
): { revision: number; awards: Row[] }[] {
  const batches = new Map<number, Row[]>();
  for (const row of rows) {
    if (row.revision === null) continue;
    const batch = batches.get(row.revision);
    if (batch) batch.push(row);
    else batches.set(row.revision, [row]);
  }
  return Array.from(batches, ([revision, awards]) => ({ revision, awards }));
}
