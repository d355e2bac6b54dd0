import { isRecord } from '@/shared/value-rules';

/** Readers for the backend's answers. Whatever isn't what it should be reads as none. */

export const recordOf = (value: unknown) => (isRecord(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const recordsOf = (value: unknown) => listOf(value).filter(isRecord);

export const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

export const textsOf = (value: unknown) =>
  listOf(value).filter((entry) => typeof entry === 'string');

export const numberOf = (value: unknown) => (Number.isFinite(value) ? (value as number) : null);
