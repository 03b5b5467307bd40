import { useEffect, useEffectEvent } from "react";
import { Button } from "../../ui/Button.tsx";
import { LogoMark } from "../../ui/brand/Logo.tsx";
import "./gate.css";

/** For people who sign out before the code of the sign-in screen came, and without a connection. */
export function SignInUnreachable({ onRetry }: { onRetry(): void }) {
  const retry = useEffectEvent(onRetry);
  useEffect(() => {
    const onOnline = () => retry();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  }, []);
  return (
    <main className="launch-screen">
      <LogoMark />
      <h1>You are signed out.</h1>
      <p>To sign in again, connect to the internet.</p>
      <Button variant="primary" onClick={onRetry}>
        Try again
      </Button>
    </main>
  );
}
