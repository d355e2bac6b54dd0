import {
  type BoardOwner,
  characterKey,
  type DaevanionBoards,
  daevanionBoards,
} from '@/shared/readings/aion2-daevanion';
import { recordStore } from './record-store';

/** What is known of the Daevanion boards of the characters played last. */
export function daevanionStore(directory: string) {
  const records = recordStore({
    directory,
    file: 'aion2-daevanion.json',
    tag: 'aion2-daevanion',
    read: daevanionBoards,
  });
  return {
    load(character: BoardOwner): DaevanionBoards | null {
      const key = characterKey(character);
      return key === null ? null : records.get(key);
    },
    save(boards: DaevanionBoards) {
      const key = characterKey(boards);
      if (key === null) return;
      // A node that was taken while the file couldn't be read says less than all boards.
      records.set(key, (known) => (known?.complete && !boards.complete ? known : boards));
    },
  };
}
