import type { SyntheticEvent } from "react";

/** Recordings carry no length, and without one they cannot be wound: going to the end makes it known. */
function findLength(event: SyntheticEvent<HTMLAudioElement>): void {
  const player = event.currentTarget;
  if (player.duration !== Number.POSITIVE_INFINITY) return;
  const wasPlaying = !player.paused;
  player.addEventListener(
    "durationchange",
    () => {
      player.currentTime = 0;
      if (wasPlaying) void player.play();
    },
    { once: true },
  );
  player.currentTime = 1e101;
}

export function SoundPlayer({ url, autoPlay }: { url: string; autoPlay: boolean }) {
  return (
    // biome-ignore lint/a11y/useMediaCaption: the words of a voice note stand below it
    <audio
      className="sound-player"
      src={url}
      controls
      preload="metadata"
      autoPlay={autoPlay}
      onLoadedMetadata={findLength}
    />
  );
}
