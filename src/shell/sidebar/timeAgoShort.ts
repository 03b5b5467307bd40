const minute = 60_000;

/** How long ago something was, in the few letters that a list has room for. */
export function timeAgoShort(time: number, now = Date.now()): string {
  const minutes = Math.round((now - time) / minute);
  if (minutes < 1) return "just now";
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.round(minutes / 60);
  return hours < 24 ? `${hours}h ago` : `${Math.round(hours / 24)}d ago`;
}
