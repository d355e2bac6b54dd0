interface HandoffInput {
  /** The finger moves in the direction that opens the sheet further. */
  towardMore: boolean;
  scrollAtStart: boolean;
  /** The sheet is open as far as it goes. */
  atLargest: boolean;
  expandOnScroll: boolean;
}

/** Whether a gesture over scrollable content moves the sheet or scrolls the content. */
export function handoff(input: HandoffInput): 'sheet' | 'scroll' {
  const { towardMore, scrollAtStart, atLargest, expandOnScroll } = input;
  const isSheets = towardMore ? !atLargest && expandOnScroll : scrollAtStart;
  return isSheets ? 'sheet' : 'scroll';
}
