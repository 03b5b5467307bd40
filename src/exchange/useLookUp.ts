import { useEffect, useEffectEvent, useState } from "react";
import { errorText } from "../api/apiError.ts";

/**
 * Looks up on the server what a dialog begins with, and again with the next connection when that failed. Answers
 * whether it is not known: then nobody may be told that there is nothing.
 */
export function useLookUp(lookUp: () => Promise<void>, setError: (text: string) => void): boolean {
  const [hasFailed, setFailed] = useState(false);
  const tryNow = useEffectEvent(async () => {
    try {
      await lookUp();
      if (hasFailed) setError("");
      setFailed(false);
    } catch (error) {
      setError(errorText(error));
      setFailed(true);
    }
  });
  const tryAgain = useEffectEvent(() => {
    if (hasFailed) void tryNow();
  });
  useEffect(() => {
    void tryNow();
    const onOnline = () => tryAgain();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  }, []);
  return hasFailed;
}
