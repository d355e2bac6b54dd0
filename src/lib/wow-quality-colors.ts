/** Colours of item grades, from the lowest to the highest; screens count them from 0 in this order. */
export const wowQualityColor: Readonly<Record<string, string | undefined>> = {
  poor: '#9d9d9d',
  common: '#ffffff',
  uncommon: '#1eff00',
  rare: '#0070dd',
  epic: '#a335ee',
  legendary: '#ff8000',
  artifact: '#e6cc80',
  heirloom: '#00ccff',
};

/** The same for texts: a rare item's border colour is too dark to read. */
export const wowQualityTextColor: Readonly<Record<string, string | undefined>> = {
  ...wowQualityColor,
  rare: '#3a9bff',
};
