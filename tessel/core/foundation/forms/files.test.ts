/*
 * Pins down how files are matched against accepted types, how a batch is split into accepted and
 * rejected files, and how many more files a field may take.
 */
import { expect, test, vi } from 'vitest';
import { acceptsFile, acceptTokens, countLimit, type FileRules, validateFiles } from './files';

/**
 * One ASCII letter is one byte, so `size` is the file's size in bytes.
 */
const file = (name: string, type = '', size = 1) => new File(['x'.repeat(size)], name, { type });

test.each([
  ['photo.PNG', '', '.png, image/jpeg', true],
  ['a.gif', 'image/gif', '.png, image/jpeg', false],
  ['a', 'image/gif', 'IMAGE/*', true],
  ['a', '', 'image/*', false],
  ['a', 'text/plain; charset=utf-8', 'text/plain', true],
  ['a', '', '*/*', true],
  ['a', '', ' , ', true],
])('%s of type "%s" where %s is accepted: %s', (name, type, accept, expected) => {
  expect(acceptsFile(file(name, type), acceptTokens(accept))).toBe(expected);
});

test('each file is judged by itself, and the author only asked about good ones', () => {
  const validate = vi.fn<NonNullable<FileRules['validate']>>(({ name }) =>
    name === 'odd.png' ? 'odd' : null,
  );
  const names = ['a.png', 'big.gif', 'odd.png', 'b.png', 'c.png'];
  const files = names.map((name) => file(name, '', name === 'big.gif' ? 9 : 1));
  const { accepted, rejected } = validateFiles(files, {
    accept: ['.png'],
    limit: 2,
    maxSize: 5,
    validate,
  });
  expect(accepted.map(({ name }) => name)).toEqual(['a.png', 'b.png']);
  expect(rejected.map((each) => [each.file.name, each.reasons])).toEqual([
    ['big.gif', ['file-type', 'file-too-large']],
    ['odd.png', ['odd']],
    ['c.png', ['too-many-files']],
  ]);
  // `big.gif` has failed already and isn't asked about; `c.png` is, because the limit of 2 is
  // tested after the author's check.
  expect(validate).toHaveBeenCalledTimes(4);
});

test.each([
  [{ multiple: false }, 1, 1],
  [{ multiple: false, maxFiles: 0 }, 0, 0],
  [{ multiple: true, maxFiles: 3 }, 2, 1],
  [{ multiple: true, maxFiles: 3 }, 5, 0],
  [{ multiple: true }, 5, Number.POSITIVE_INFINITY],
])('%o with %i held may take %d more', (options, held, expected) => {
  expect(countLimit(options, held)).toBe(expected);
});
