/*
 * Checks that guides built from codes of different shapes, even with capitals or an underscore,
 * pass the app's validation.
 */
import { expect, test } from 'vitest';
import { validGuideSnapshot } from '@/shared/aion2-guides/snapshot';
import { sampleGuide } from './daevanion-guides';

test.each(['gladiator-first-boss-build', 'cleric-calm-waters', 'abc', 'Z_9'])(
  'the sample guide of "%s" is one that the app takes',
  (code) => expect(validGuideSnapshot(sampleGuide('global', code))).toBe(true),
);
