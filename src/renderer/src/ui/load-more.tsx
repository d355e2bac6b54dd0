import { Button } from './flat/button';

type LoadMoreProps = { hasMore: boolean; loading: boolean; onLoadMore: () => void };

export function LoadMore({ hasMore, loading, onLoadMore }: LoadMoreProps) {
  if (!hasMore) return null;
  return (
    <div className="flex justify-center">
      <Button size="sm" disabled={loading} onClick={onLoadMore}>
        {loading ? 'Loading…' : 'Show more'}
      </Button>
    </div>
  );
}
