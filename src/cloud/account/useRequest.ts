import { useState } from "react";
import { errorText } from "../../api/apiError.ts";

/** One request of a form at a time: whether it runs, and the sentence when it failed. */
export function useRequest(fallback?: string) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");

  const run = (request: () => Promise<unknown>) => {
    setError("");
    setBusy(true);
    return request()
      .catch((failure: unknown) => setError(errorText(failure, fallback)))
      .finally(() => setBusy(false));
  };
  return { busy, error, setError, run };
}
