/** Code that comes after the first screen (`lazyCode`). */
interface LateCode<Code> {
  readonly part: Code | undefined;
  fetch(): Promise<Code>;
}

/** Begins something as soon as its code is here. The answer ends it, or keeps it from beginning. */
export function beginWith<Code>(
  source: LateCode<Code>,
  begin: (code: Code) => () => void,
  onFailure = () => {},
): () => void {
  if (source.part) return begin(source.part);
  let isOver = false;
  let end = () => {};
  source.fetch().then((code) => {
    if (!isOver) end = begin(code);
  }, onFailure);
  return () => {
    isOver = true;
    end();
  };
}

/** The same for what a press begins: a press that ended before the code was here begins nothing. */
export function beginWithPress<Code>(source: LateCode<Code>, begin: (code: Code) => () => void): () => void {
  const waiting = new AbortController();
  const end = beginWith(source, (code) => {
    waiting.abort();
    return begin(code);
  });
  for (const type of ["pointerup", "pointercancel"])
    window.addEventListener(type, end, { capture: true, signal: waiting.signal });
  return end;
}
