/** What a benchmark has measured. */
export interface Figure {
  name: string;
  value: number;
  /** The most that it may be. */
  limit: number;
  /** Follows the value; a comparison with plainer code has none. */
  unit?: '%' | ' ms' | ' s';
}
