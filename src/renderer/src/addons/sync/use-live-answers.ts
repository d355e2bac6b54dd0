import { useEffect, useState } from 'react';
import { refusalCode } from '@/lib/error-message-utils';
import { follow, type Question } from '../../backend/door';
import { together } from '../../ui/hooks/together';

const TRY_AGAIN_MS = 15_000;

type Told<Value> = { value: Value; cause?: undefined } | { value?: undefined; cause: unknown };

/** One question about each of several things. An answer is missing until it is known, then live. */
export function useLiveAnswers<Args extends object, Value>(
  question: Question<Args, Value>,
  requests: readonly Args[],
): readonly (Told<Value> | undefined)[] {
  const keys = requests.map((args) => JSON.stringify(args));
  const wanted = JSON.stringify(keys);
  const [told, setTold] = useState<ReadonlyMap<string, Told<Value>>>(new Map());
  const [attempt, setAttempt] = useState(0);

  // A new attempt subscribes anew, which makes the backend try again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    const followed: string[] = JSON.parse(wanted);
    const tell = (key: string, answer: Told<Value>) =>
      setTold((all) => new Map(all).set(key, answer));
    setTold((all) => new Map([...all].filter(([key]) => followed.includes(key))));
    return together(
      followed.map((key) =>
        follow(
          question,
          JSON.parse(key) as Args,
          (value) => tell(key, { value }),
          (cause) => tell(key, { cause }),
        ),
      ),
    );
  }, [question, wanted, attempt]);

  const answers = keys.map((key) => told.get(key));
  const failing = answers.some((answer) => answer?.cause && !refusalCode(answer.cause));
  useEffect(() => {
    if (!failing) return;
    const timer = setInterval(() => setAttempt((count) => count + 1), TRY_AGAIN_MS);
    return () => clearInterval(timer);
  }, [failing]);
  return answers;
}
