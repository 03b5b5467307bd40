import { useContext, useEffect, useRef, useState } from "react";
import { AccountContext } from "../../cloud/account/accountContext.ts";

/**
 * The error line of a block. When the block has left the screen by the time something fails, the
 * person reads of it in a notice.
 */
export function useErrorLine(): [error: string, showError: (message: string) => void] {
  const account = useContext(AccountContext);
  const [error, setError] = useState("");
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const showError = (message: string) => {
    if (isShown.current) setError(message);
    else if (message) account?.notify(message, "error");
  };
  return [error, showError];
}
