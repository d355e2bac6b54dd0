export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** A word of the backend's as a text: "left_early" becomes "Left early". */
export const wordLabel = (word: string) => capitalized(word.replaceAll('_', ' '));
