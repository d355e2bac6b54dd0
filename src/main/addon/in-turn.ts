/** Runs tasks one after the other in the order they come, whatever became of the one before. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve();
  return <Value>(task: () => Value | Promise<Value>): Promise<Value> => {
    const run = last.then(task, task);
    last = run;
    return run;
  };
}
