/** Where a development build reports elements without a name; this one stays silent. */
export function checkName(_el: Element, _part?: unknown, _origin?: unknown) {}
