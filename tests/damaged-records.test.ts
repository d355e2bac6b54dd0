import { expect, test } from 'vitest';
import { firstUnclean, VALIDATORS } from './support/validators';

/** `npm run torture damaged` tries a hundred thousand. */
const DAMAGED_RECORDS = 300;

test.each(VALIDATORS)('$name refuses damaged records or makes them whole', (validator) => {
  expect(validator.validate(validator.record)).not.toBeNull();
  expect(firstUnclean(validator, DAMAGED_RECORDS, validator.name)).toBeNull();
});
