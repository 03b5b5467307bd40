/*
 * A labelled slider that tells moving from choosing. React's onChange reports each movement to
 * onMove, while the browser's own change event, heard through the ref, reports the final value to
 * onChoose. The input is controlled, so the parent has to pass each moved value back for the thumb
 * to follow.
 */
import { type CSSProperties, useEffect, useEffectEvent, useRef } from "react";

interface SliderRowProps {
  label: string;
  /** From 0 to 1. */
  value: number;
  /** Follows the slider. */
  onMove(value: number): void;
  /** It was let go. */
  onChoose(value: number): void;
}

export function SliderRow({ label, value, onMove, onChoose }: SliderRowProps) {
  const slider = useRef<HTMLInputElement>(null);
  // The listener is added once, yet calls the latest onChoose through this.
  const choose = useEffectEvent(onChoose);
  useEffect(() => {
    const { current: element } = slider;
    const onChange = () => element && choose(element.valueAsNumber);
    // React has this name for each movement.
    element?.addEventListener("change", onChange);
    return () => element?.removeEventListener("change", onChange);
  }, []);
  return (
    <label className="graph-slider">
      {label}
      <input
        ref={slider}
        type="range"
        max={1}
        step={0.01}
        value={value}
        style={{ "--at": `${value * 100}%` } as CSSProperties}
        onChange={({ target }) => onMove(target.valueAsNumber)}
      />
    </label>
  );
}
