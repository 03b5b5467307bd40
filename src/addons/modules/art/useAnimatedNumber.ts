import { useEffect, useEffectEvent, useState } from "react";
import { prefersReducedMotion } from "../../../ui/motion.ts";

/** The number to show now, on its way from what was shown before. It stands still for whoever asks for that. */
export function useAnimatedNumber(target: number, duration = 300, start = target): number {
  const [shown, setShown] = useState(start);
  const isStill = prefersReducedMotion();

  const run = useEffectEvent(() => {
    const distance = target - shown;
    if (distance === 0) return;
    if (isStill || !Number.isFinite(distance)) {
      setShown(target);
      return;
    }
    const startTime = performance.now();
    let frame = requestAnimationFrame(function draw(time) {
      const passed = Math.min(1, Math.max(0, (time - startTime) / duration));
      setShown(passed === 1 ? target : target - distance * (1 - passed) ** 3);
      if (passed < 1) frame = requestAnimationFrame(draw);
    });
    return () => cancelAnimationFrame(frame);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of them begins a run
  useEffect(() => run(), [target, duration]);

  return isStill ? target : shown;
}
