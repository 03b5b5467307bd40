import { useEffect } from "react";
import { announce } from "../../../ui/announce.ts";
import { Button } from "../../../ui/Button.tsx";
import type { ChangeProposal } from "../../agent/changeProposal.ts";
import { ChangePreview } from "./ChangePreview.tsx";
import { deletesSomething, isLoss } from "./losses.ts";
import "./card.css";

interface ApprovalCardProps {
  proposal: ChangeProposal;
  onAnswer(yes: boolean): void;
}

/** Asks before the agent changes anything. */
export function ApprovalCard({ proposal, onAnswer }: ApprovalCardProps) {
  const { title, summary, changes = [] } = proposal;
  useEffect(() => announce("The agent is waiting for you to approve a change"), []);
  return (
    <section
      className="approval-card"
      role="group"
      aria-label="Approve change"
      // Nobody wants to hear all of it at once.
      aria-live="off"
      data-deletes={deletesSomething(proposal) || undefined}
    >
      <header>
        <h3>{title}</h3>
        <ul className="approval-summary">
          {summary.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and none ever moves
            <li key={index} data-gone={isLoss(line) || undefined}>
              {line}
            </li>
          ))}
        </ul>
      </header>
      <ChangePreview changes={changes} />
      <footer>
        <Button variant="primary" onClick={() => onAnswer(true)}>
          Apply
        </Button>
        <Button onClick={() => onAnswer(false)}>Cancel</Button>
      </footer>
    </section>
  );
}
