export const ANSWER_DEADLINE_MS = 3000;

/** Settles as the answer does, or fails when there is none in time. The work itself goes on. */
export function answeredWithin<Answer>(
  answer: Promise<Answer>,
  deadlineMs = ANSWER_DEADLINE_MS,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('No answer in time')), deadlineMs);
    answer.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}
