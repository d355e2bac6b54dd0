/** An event that its listeners can call off, as the real module hands them out. */
export type ShellEvent<Details extends object = object> = Details & {
  preventDefault(): void;
  readonly defaultPrevented: boolean;
};

export function shellEvent<Details extends object = object>(
  details: Details = {} as Details,
): ShellEvent<Details> {
  let prevented = false;
  return {
    ...details,
    preventDefault() {
      prevented = true;
    },
    get defaultPrevented() {
      return prevented;
    },
  };
}
