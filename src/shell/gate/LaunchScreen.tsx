import { Logo } from "../../ui/brand/Logo.tsx";
import "./gate.css";

/** Shown while an account or a workspace is being opened. */
export function LaunchScreen() {
  return (
    <main className="launch-screen">
      <Logo />
      <div className="launch-bar" role="progressbar" aria-label="Opening Ruvel" />
    </main>
  );
}
