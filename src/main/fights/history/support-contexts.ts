import { stat } from 'node:fs/promises';
import { unlessMissing } from '@/main/system/unless-missing';
import { type DiagnosticContext, diagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { type DatedFight, isSourceKey, LOCAL_FIGHTS } from '@/shared/fights/aion2-combat-summary';
import { type Piece, pieceFile } from './piece-file';

const MOST_BYTES = 10_485_760;

/** What the support log knew about the times of saved fights, by their source keys. */
export function supportContexts(path: string) {
  const file = pieceFile<string>({
    path,
    // A quote and a source key stand before the marker.
    form: { brackets: '{}', marker: '":{"version":1,"metadata":{', lead: 65 },
    most: LOCAL_FIGHTS,
    label(entry) {
      const [sourceKey, context] = entry as [string, unknown];
      return isSourceKey(sourceKey) && diagnosticContext(context) ? sourceKey : null;
    },
    key: (sourceKey) => sourceKey,
  });

  async function pieces(): Promise<readonly Piece<string>[]> {
    const size = (await stat(path).catch(unlessMissing))?.size ?? 0;
    return size > MOST_BYTES ? [] : file.pieces();
  }

  return {
    find: async (sourceKey: string) =>
      (await pieces()).find((piece) => piece.label === sourceKey) ?? null,

    /** Keeps what belongs to these fights, with what is new of them. */
    async write(fights: readonly DatedFight[], added: ReadonlyMap<string, Piece<string>>) {
      const stored = await pieces();
      const known = new Map(stored.map((piece) => [piece.label, piece]));
      const kept = fights.flatMap(({ sourceKey }) => {
        const piece = added.get(sourceKey) ?? known.get(sourceKey);
        return piece ? [piece] : [];
      });
      const isSame = kept.length === stored.length && kept.every((piece) => stored.includes(piece));
      if (!isSame) await file.write(kept);
    },
  };
}

export async function readContext(piece: Piece<string>): Promise<DiagnosticContext | null> {
  return diagnosticContext(JSON.parse(`{${await piece.text()}}`)[piece.label]);
}
