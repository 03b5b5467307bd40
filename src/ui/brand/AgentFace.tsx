/*
 * Draws a face in the current text colour, hidden from screen readers, so a control that shows
 * nothing else needs a name of its own.
 */
import "./agentFace.css";

/**
 * Shared by both eyes, which differ in `x`: their middles, 8.9 and 15.1, lie evenly about 12.
 */
const eye = { className: "agent-eye", y: 10.2, width: 2.6, height: 4.6, rx: 1.3 };

/** The face of the agent. Its eyes look to where `--look-x` and `--look-y` say. */
export function AgentFace({ size = 16 }: { size?: number }) {
  return (
    <svg
      className="agent-face"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.8"
      strokeLinecap="round"
      aria-hidden="true"
    >
      <path d="M12 5.2V3" />
      <circle cx="12" cy="2.4" r="1.3" fill="currentColor" stroke="none" />
      <rect x="3.2" y="5.2" width="17.6" height="15.6" rx="6" />
      <g className="agent-eyes" fill="currentColor" stroke="none">
        <rect x="7.6" {...eye} />
        <rect x="13.8" {...eye} />
      </g>
    </svg>
  );
}
