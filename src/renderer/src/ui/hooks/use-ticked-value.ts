import { startTransition, useEffect, useState } from 'react';

/**
 * Follows a store that changes many times a second. Its values are drawn when there is time for
 * them: they never hold up what the player does. Both functions must stay the same.
 */
export function useTickedValue<Value>(
  subscribe: (listener: () => void) => () => void,
  read: () => Value,
): Value {
  const [value, setValue] = useState(read);
  useEffect(() => {
    function update() {
      const next = read();
      startTransition(() => setValue(() => next));
    }
    update();
    return subscribe(update);
  }, [subscribe, read]);
  return value;
}
