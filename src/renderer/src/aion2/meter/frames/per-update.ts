/** Derives something from a record only once, however often it is asked for. */
export function perUpdate<Input extends object, Output>(derive: (input: Input) => Output) {
  const derived = new WeakMap<Input, { output: Output }>();
  return (input: Input): Output => {
    let known = derived.get(input);
    if (!known) {
      known = { output: derive(input) };
      derived.set(input, known);
    }
    return known.output;
  };
}
