/*
 * Shows a ratio as a percentage with its counts, either plainly with ring and bar or as one of the
 * drawings. `ProgressTile` works out one set of layout values and picks `PlainProgress` or
 * `DrawnProgress` by the chosen style. Both write a moving percentage, share `Counts`, and open
 * through the same `onOpen`.
 */
import type { ResultOf } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { lettersOf } from "../art/lettersOf.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import { isDrawn, ProgressArt } from "../art/ProgressArt.tsx";
import { ProgressRing } from "../art/ProgressRing.tsx";
import { ShareBar } from "../art/ShareBar.tsx";
import { useAnimatedNumber } from "../art/useAnimatedNumber.ts";
import type { ModuleTileProps } from "../tileProps.ts";
import { roundFigure } from "./roundFigure.ts";
import "./figures.css";

interface LayoutProps extends Pick<ResultOf<"ratio">, "done" | "total"> {
  share: number;
  label: string;
  /** Its tone. */
  className: string;
  onOpen(): void;
}

/** How much is done, as a ring, a bar or a drawing. */
export function ProgressTile({ result, data, label, open }: ModuleTileProps) {
  // A result of another shape is shown as 0 of 0.
  const { done, total, overflow } =
    result.shape === "ratio" ? result : { done: 0, total: 0, overflow: false };
  // The share is 0 when there is no total, which avoids a division by zero. It is not capped: 12
  // of 10 gives 1.2, written as 120%.
  const layout: LayoutProps = {
    done,
    total,
    share: total > 0 ? done / total : 0,
    label,
    className: overflow ? "tile-urgent" : "",
    // Wrapped so that the click event is not passed to `open` as if it were an item.
    onOpen: () => open(),
  };
  const style = data.options?.style;
  if (!isDrawn(style)) return <PlainProgress {...layout} />;
  // The key makes React build the drawing anew when the style changes, so its growth begins again.
  return <DrawnProgress key={style} {...layout} style={style} />;
}

function PlainProgress({ share, label, done, total, className, onOpen }: LayoutProps) {
  // Only the written percentage moves here; ring and bar are given the final share.
  const percent = `${Math.round(useAnimatedNumber(share * 100))}%`;
  return (
    <OpenButton className={`tile-opens progress-tile progress-plain ${className}`} onClick={onOpen}>
      <span className="progress-dial">
        <ProgressRing share={share} size={52} />
        <b style={lettersOf(percent)}>{percent}</b>
      </span>
      <span className="progress-text">
        <span className="tile-name" dir="auto">
          {label}
        </span>
        <Counts done={done} total={total} />
      </span>
      <span className="tile-figure">{percent}</span>
      <ShareBar share={share} />
    </OpenButton>
  );
}

/** Grows to its share whenever it is drawn anew. */
function DrawnProgress(props: LayoutProps & { style: string }) {
  const { share, label, done, total, className, style, onOpen } = props;
  // Text and drawing both follow this moving number, while the button's label states the final
  // percentage from the start. For the drawing it is kept between 0 and 1, so a share of 1.2 reads
  // 120% but is drawn as full. It counts as done only with a total above 0, so 0 of 0 is not
  // finished.
  const shown = useAnimatedNumber(share * 100, 900, 0);
  const percent = `${Math.round(shown)}%`;
  return (
    <OpenButton
      className={`tile-opens progress-tile ${className}`}
      aria-label={`${label} ${Math.round(share * 100)}%`}
      translate="no"
      onClick={onOpen}
    >
      <ProgressArt
        style={style}
        share={Math.min(1, Math.max(0, shown / 100))}
        done={total > 0 && done >= total}
        total={total}
      />
      <span className="progress-text">
        <span className="tile-figure">{percent}</span>
        <span className="tile-name" dir="auto">
          {label}
        </span>
        <Counts done={done} total={total} />
      </span>
    </OpenButton>
  );
}

/**
 * The fixed direction keeps the two numbers in their order within text that runs from right to
 * left.
 */
function Counts({ done, total }: Pick<LayoutProps, "done" | "total">) {
  return (
    <bdi className="tile-quiet" dir="ltr">
      {strings.of(`${roundFigure(done)}`, `${roundFigure(total)}`)}
    </bdi>
  );
}
