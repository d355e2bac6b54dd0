import { expect, test } from 'vitest';
import { firstUnclean, VALIDATORS } from './support/validators';

/** `npm run torture damaged` tries a hundred thousand. */
const DAMAGED_RECORDS = 300;

test.each(VALIDATORS.map(([validate, record]) => ({ name: validate.name, validate, record })))(
  '$name refuses damaged records or makes them whole',
  ({ validate, record }) => {
    expect(validate(record)).not.toBeNull();
    expect(firstUnclean(validate, record, DAMAGED_RECORDS)).toBeNull();
  },
);
