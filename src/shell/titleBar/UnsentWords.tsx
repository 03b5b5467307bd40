import { useState } from "react";
import { unsentWords } from "../../cloud/sync/unsentWords.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { CopyButton } from "../../ui/CopyButton.tsx";

/** What somebody wrote just before they became a viewer. */
export function UnsentWords() {
  const store = useOpenStore();
  const [words] = useState(() => unsentWords(store.unsent()));
  if (!words) return null;
  return (
    <>
      {" "}
      <strong>What you wrote last was not sent: only you see it.</strong> <CopyButton text={words} />
    </>
  );
}
