/**
 * Frames keep what happens over them to themselves, and with it a drag that is meant for the page. While
 * something is dragged over the document, of whatever kind, they let it pass. The answer ends that.
 */
export function quietFrames(): () => void {
  const { classList } = document.documentElement;
  const controller = new AbortController();
  const options = { capture: true, signal: controller.signal };
  document.addEventListener("dragenter", () => classList.add("drag-under-way"), options);
  // No moves come while something is dragged: the first one tells of an end outside the document.
  for (const type of ["drop", "dragend", "pointermove"])
    document.addEventListener(type, () => classList.remove("drag-under-way"), options);
  return () => {
    controller.abort();
    classList.remove("drag-under-way");
  };
}
