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
