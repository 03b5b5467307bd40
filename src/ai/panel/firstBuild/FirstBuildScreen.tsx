/*
 * Asks for a description of what to manage and hands it on to be built. The text goes to onBuild
 * when there is a connection and to onKeep when there is none. A request that was kept comes back
 * as pending, fills the box, and is built when the browser reports that it is online again.
 */
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { localize } from "../../../i18n/localize.ts";
import type { Unsubscribe } from "../../../platform/desktopBridge.ts";
import { LogoMark } from "../../../ui/brand/Logo.tsx";
import { AgentComposer } from "../composer/AgentComposer.tsx";
import "./firstBuild.css";

/**
 * Pressing one replaces the text in the box with its localized form and sends nothing, so it can
 * still be changed.
 */
const firstBuildExamples = [
  "My shop: stock, sales and customers who owe me",
  "My school or centre: students, classes and fees",
  "My clinic: patients and appointments",
  "My tutoring: students, sessions and payments",
  "My exams: subjects, a revision plan and deadlines",
  "My money: income, expenses and a monthly budget",
] as const;

/**
 * Stands outside the component to stay the same function between renders; useSyncExternalStore
 * subscribes anew whenever it is given another one.
 */
function subscribeOnline(listener: () => void): Unsubscribe {
  window.addEventListener("online", listener);
  window.addEventListener("offline", listener);
  return () => {
    window.removeEventListener("online", listener);
    window.removeEventListener("offline", listener);
  };
}

interface FirstBuildScreenProps {
  onBuild(prompt: string): void;
  onSkip(): void;
  /** Keeps a request until there is a connection. */
  onKeep(prompt: string): void;
  /** The request that was kept. */
  pending?: string;
}

/** What a new workspace begins with: people say what they want to manage, and it is built. */
export function FirstBuildScreen({ onBuild, onSkip, onKeep, pending = "" }: FirstBuildScreenProps) {
  // The kept request is only the first value; a later change of pending does not touch what is
  // typed.
  const [text, setText] = useState(pending);
  const isOnline = useSyncExternalStore(subscribeOnline, () => navigator.onLine);
  // Sees the latest pending and onBuild, although the listener below is set only once. It builds
  // the kept request, not what stands in the box.
  const buildPending = useEffectEvent(() => {
    if (pending) onBuild(pending);
  });
  useEffect(() => {
    // The event marks a return of the connection, so a screen opened while online builds nothing
    // by itself.
    const onOnline = () => buildPending();
    window.addEventListener("online", onOnline);
    return () => window.removeEventListener("online", onOnline);
  }, []);

  const send = () => {
    const prompt = text.trim();
    // White space alone is not sent.
    if (prompt) (isOnline ? onBuild : onKeep)(prompt);
  };
  return (
    <main className="first-build">
      <LogoMark />
      <h1>What do you want to manage?</h1>
      <p>
        Describe it in your own words. Ruvel builds the system: linked databases, sample rows and a dashboard.
      </p>
      <div role="status">
        {!isOnline && (
          <p>
            {pending
              ? "Kept. Ruvel builds it as soon as you're connected."
              : "You're offline. Write it anyway: Ruvel keeps it and builds it once you're connected."}
          </p>
        )}
      </div>
      <AgentComposer
        text={text}
        onChange={setText}
        placeholder="A phone shop: stock, sales and who owes me"
        onSend={send}
      />
      <div className="first-examples">
        {firstBuildExamples.map((example) => (
          <button key={example} type="button" onClick={() => setText(localize(example))}>
            {example}
          </button>
        ))}
      </div>
      <button type="button" className="link-button" onClick={onSkip}>
        Start with sample pages
      </button>
    </main>
  );
}
