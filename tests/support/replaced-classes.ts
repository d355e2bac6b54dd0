import { afterEach, expect } from 'vitest';
import { cn } from '@/lib/utils';

/**
 * Of two classes of one kind the style sheet decides, and not their order on an element: the one that
 * was to replace the other may never show. Nobody misses it, so every test looks out for it.
 */
const unheard = new Set<string>();
const looked = new Set<string>();

function selectors(rules: CSSRuleList): string[] {
  return [...rules].flatMap((rule) => {
    if (rule instanceof CSSStyleRule) return rule.selectorText;
    return rule instanceof CSSGroupingRule ? selectors(rule.cssRules) : [];
  });
}

function look(element: Element) {
  const list = element.getAttribute('class') ?? '';
  if (looked.has(list)) return;
  looked.add(list);
  const kept = cn(list).split(' ');
  const replaced = [...element.classList].filter((name) => !kept.includes(name));
  if (replaced.length === 0) return;
  const order = [...document.styleSheets].flatMap(({ cssRules }) => selectors(cssRules));
  const place = (name: string) => {
    const selector = `.${CSS.escape(name)}`;
    return order.findIndex((one) => one === selector || one.startsWith(`${selector}:`));
  };
  for (const name of replaced) {
    const by = kept.find((later) => cn(name, later) === later)!;
    if (place(by) < place(name)) unheard.add(`${name} wins over ${by}`);
  }
}

new MutationObserver((changes) => {
  for (const { target, addedNodes } of changes) {
    if (target instanceof Element) look(target);
    for (const node of addedNodes) {
      if (!(node instanceof Element)) continue;
      look(node);
      for (const inner of node.querySelectorAll('[class]')) look(inner);
    }
  }
}).observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });

afterEach(() => {
  const found = [...unheard];
  unheard.clear();
  expect(found, 'Join them with the cn of src/lib/utils').toEqual([]);
});
