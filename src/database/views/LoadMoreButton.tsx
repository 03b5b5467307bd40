import { Button } from "../../ui/Button.tsx";

const rowHeight = 36;

interface LoadMoreButtonProps {
  more: number;
  /** Rows that are drawn in a moment: their room is kept, so that the page does not jump. */
  coming: number;
  onPress(): void;
}

/** Shows so many more rows, if there are any. */
export function LoadMoreButton({ more, coming, onPress }: LoadMoreButtonProps) {
  return (
    <>
      {coming > 0 && <div style={{ blockSize: coming * rowHeight }} />}
      {more > 0 && (
        <Button variant="quiet" className="load-more" data-navigates="" onClick={onPress}>
          {`Load more · ${more.toLocaleString()} more`}
        </Button>
      )}
    </>
  );
}
