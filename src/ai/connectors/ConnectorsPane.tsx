/*
 * Lets the person choose between connecting apps on this computer and through the server, and
 * mounts the section of the chosen tab alone. Changing tabs unmounts the other section, so its
 * state is lost and loaded anew on return.
 */
import { useId, useState } from "react";
import { desktop, phone } from "../../platform/shell.ts";
import { moveBetweenTabs } from "../../ui/menu/tabKeys.ts";
import { CloudMcpSection } from "./CloudMcpSection.tsx";
import { LocalMcpSection } from "./LocalMcpSection.tsx";
import "./connectors.css";

/**
 * The literal types from as const let a tab's key go straight into setChosen.
 */
const tabs = [
  { key: "local", label: "On this computer", hint: "Desktop apps", Section: LocalMcpSection },
  { key: "cloud", label: "Cloud", hint: "Browser and phone", Section: CloudMcpSection },
] as const;

/** Lets AI apps outside reach the notes, on this computer or through the server. */
export function ConnectorsPane() {
  const isPhone = phone() !== undefined;
  // Decided once, on the first render: local where the desktop program offers mcp, otherwise
  // cloud. A phone gets no tab list, so it stays on cloud.
  const [chosen, setChosen] = useState<"local" | "cloud">(desktop()?.mcp && !isPhone ? "local" : "cloud");
  const panelId = useId();
  return (
    <section className="settings-content connectors">
      <h2>AI connectors</h2>
      <p className="form-note">
        Let AI apps like Claude, ChatGPT and Gemini search, read and add to your notes.
      </p>
      {!isPhone && (
        <div role="tablist" aria-label="AI connectors" className="connect-tabs" onKeyDown={moveBetweenTabs}>
          {tabs.map(({ key, label, hint }) => (
            <button
              key={key}
              type="button"
              role="tab"
              aria-selected={key === chosen}
              aria-controls={panelId}
              tabIndex={key === chosen ? 0 : -1}
              onClick={() => setChosen(key)}
            >
              {label}
              <small>{hint}</small>
            </button>
          ))}
        </div>
      )}
      <div id={panelId} role={isPhone ? undefined : "tabpanel"} className="connect-panel">
        {tabs.map(({ key, Section }) => key === chosen && <Section key={key} />)}
      </div>
    </section>
  );
}
