import { Button } from "../../ui/Button.tsx";

/** Shows so many more rows, if there are any. */
export function LoadMoreButton({ more, onPress }: { more: number; onPress(): void }) {
  if (more <= 0) return null;
  return (
    <Button variant="quiet" className="load-more" data-navigates="" onClick={onPress}>
      {`Load more · ${more.toLocaleString()} more`}
    </Button>
  );
}
