import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ONCE } from '../backend/device-queries';

interface DeviceSetting<Value> {
  name: string;
  read: () => Promise<Value>;
  /** Answers with the value that is in force afterwards. */
  write: (value: Value) => Promise<Value>;
}

/**
 * A setting that the main process keeps. A change shows at once; when it is refused, the setting
 * that is really in force comes back, and `refused` says so until the next change.
 */
export function useDeviceSetting<Value>({ name, read, write }: DeviceSetting<Value>) {
  const cache = useQueryClient();
  const queryKey = ['vantor', name];
  const { data: value } = useQuery({ ...ONCE, queryKey, queryFn: read });
  const [refused, setRefused] = useState(false);

  async function choose(next: Value) {
    const keep = (kept: Value | undefined) => cache.setQueryData<Value>(queryKey, kept);
    setRefused(false);
    keep(next);
    try {
      const kept = await write(next);
      keep(kept);
      setRefused(kept !== next);
    } catch {
      keep(await read().catch(() => value));
      setRefused(true);
    }
  }

  return { value, refused, choose };
}
