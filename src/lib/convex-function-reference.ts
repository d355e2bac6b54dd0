import type { FunctionReference } from 'convex/server';

/** The backend client keeps a function's name on its reference under this key. */
const FUNCTION_NAME = Symbol.for('functionName');

/** The path of folders and file, a colon and the function, such as "raidAlerts/alerts:status". */
export function convexFunctionName(reference: FunctionReference<'query'> | string): string {
  const name = typeof reference === 'string' ? reference : Reflect.get(reference, FUNCTION_NAME);
  if (typeof name === 'string' && name) return name;
  throw new Error('Expected a Convex function reference with a name.');
}
