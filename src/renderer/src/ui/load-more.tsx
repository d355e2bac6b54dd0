import { Button } from './flat/button';
import { LoadFailure } from './load-failure';

interface LoadMoreProps {
  hasMore: boolean;
  loading: boolean;
  /** What couldn't be loaded, as a sentence without its end, when the last press came to nothing. */
  failure?: string | false;
  onLoadMore: () => void;
}

export function LoadMore({ hasMore, loading, failure, onLoadMore }: LoadMoreProps) {
  if (!hasMore) return null;
  return (
    <>
      {failure && (
        <div role="alert">
          <LoadFailure title={failure} />
        </div>
      )}
      <div className="flex justify-center">
        <Button size="sm" disabled={loading} onClick={onLoadMore}>
          {loading ? 'Loading…' : 'Show more'}
        </Button>
      </div>
    </>
  );
}
