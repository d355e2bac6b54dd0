import type { GameSystem } from '@/main/games/game-system';
import type { WindowsTables } from '@/main/games/windows-tables';

type Answer = string | Error;

export interface RecordedAnswers {
  platform?: NodeJS.Platform;
  /** What the programs print: the first entry whose key is in the command answers it. */
  programs?: Record<string, Answer>;
  /** Scripts are told apart by a word in them, like programs. */
  scripts?: Record<string, Answer>;
  tables?: WindowsTables;
}

function answer(answers: Record<string, Answer>, question: string) {
  const found = Object.entries(answers).find(([part]) => question.includes(part))?.[1];
  if (typeof found === 'string') return Promise.resolve(found);
  return Promise.reject(found ?? new Error(`Nobody recorded ${question}`));
}

/** A machine that answers from a record; for tests of what can't be asked here. */
export function recordedSystem({
  platform = 'win32',
  programs = {},
  scripts = {},
  tables,
}: RecordedAnswers) {
  const asked: string[] = [];
  const system: GameSystem = {
    platform,
    processFolder: '/nowhere',
    tables: () => tables ?? null,
    run(program, args) {
      asked.push([program, ...args].join(' '));
      return answer(programs, asked.at(-1) ?? '');
    },
    powershell(script) {
      asked.push(script);
      return answer(scripts, script);
    },
  };
  return { system, asked };
}
