import { afterEach, expect, test } from 'vitest';
import { accessibleName, roleOf } from './accessible-name';
import { bindPageLocale, pageLocale, userLocale } from './locale';
import { labelOf, textOf } from './typeahead';

afterEach(() => document.body.replaceChildren());

/** The element marked with `data-it`, else the first. */
function show(html: string): Element {
  document.body.innerHTML = html;
  return document.querySelector('[data-it]') ?? document.body.firstElementChild!;
}

test.each([
  ['<button>Save <svg><title>disk</title><text>x</text></svg></button>', 'Save disk'],
  ['<label for="b">Sort by</label><button data-it id="b">Name</button>', 'Sort by'],
  ['<i id="a" aria-label="">Text</i><button data-it aria-labelledby="a">Own</button>', 'Own'],
  [
    '<p id="a" hidden>All <b hidden>of it</b></p><button data-it aria-labelledby="a no a"></button>',
    'All of it All of it',
  ],
  ['<button>Seen <b hidden>hidden</b><i style="display:none">too</i></button>', 'Seen'],
  ['<label>Amount <input data-it value="5"></label>', 'Amount'],
  ['<button><span>Sign</span><div>in</div></button>', 'Sign in'],
  ['<button><span>Sign</span><span>in</span></button>', 'Signin'],
  ['<button>a<span style="display:inline-block"> </span>b</button>', 'a b'],
  ['<div role="group" title="Filters">Text</div>', 'Filters'],
  ['<button title="Close"><svg></svg></button>', 'Close'],
  ['<a href="#"><img alt="Home"></a>', 'Home'],
  ['<button>  Two\n  lines </button>', 'Two lines'],
  [
    '<i id="c">third</i><p id="a"><b aria-labelledby="c">second</b></p>' +
      '<button data-it aria-labelledby="a"></button>',
    'second',
  ],
  ['<i id="c">third</i><button data-it><b aria-labelledby="c">second</b></button>', 'third'],
])('%s is announced as %j', (html, name) => {
  expect(accessibleName(show(html))).toBe(name);
});

test('the first declared role counts', () => {
  expect(roleOf(show('<a href="#" role=" tab link">x</a>'))).toBe('tab');
  expect(roleOf(show('<a href="#" role=" ">x</a>'))).toBe('link');
  expect(roleOf(show('<a>x</a>'))).toBe('');
});

test.each([
  ['<li>One <b hidden>two</b><i aria-hidden="true">three</i> four</li>', 'One  four', 'One four'],
  ['<li hidden>Filtered out</li>', 'Filtered out', 'Filtered out'],
  ['<li aria-hidden="true" aria-label="Label">Text</li>', '', 'Label'],
  ['<div hidden><li data-it>Inside</li></div>', 'Inside', 'Inside'],
  ['<li><svg></svg></li>', '', ''],
])('%s has its visible text and label', (html, text, label) => {
  const el = show(html);
  expect(textOf(el)).toBe(text);
  expect(labelOf(el)).toBe(label);
});

test('an element speaks the language around it, once it is in the page', async () => {
  expect(pageLocale(show('<div lang="de_AT"><p data-it></p></div>'))).toBe('de-AT');
  expect(pageLocale(show('<div lang="de"><div lang=""><p data-it></p></div></div>'))).toBe(
    userLocale(),
  );
  const el = document.createElement('p');
  const heard: (string | null)[] = [];
  bindPageLocale(el, (locale) => heard.push(locale));
  expect(heard).toEqual([]);
  show('<div lang="fr"></div>').append(el);
  await Promise.resolve();
  expect(heard).toEqual(['fr']);
});
