import { useState } from "react";
import { unsentWords } from "../../cloud/sync/unsentWords.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { CopyButton } from "../../ui/CopyButton.tsx";

/** What somebody changed just before they became a viewer; words can be copied. */
export function UnsentWords() {
  const store = useOpenStore();
  const [words] = useState(() => unsentWords(store.unsent()));
  return (
    <>
      {" "}
      <strong>Your last changes were not sent: only you see them.</strong>{" "}
      {words && <CopyButton text={words} />}
    </>
  );
}
