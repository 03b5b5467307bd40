import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";

/** Asks before a secret leaves the device as it was typed. Whoever just presses Enter keeps it. */
export function ShowSecretDialog({ onAnswer }: { onAnswer(mayShow: boolean): void }) {
  const keep = () => onAnswer(false);
  return (
    <Dialog
      title="Show the server your notes password?"
      onClose={keep}
      width={400}
      footer={
        <>
          <Button onClick={() => onAnswer(true)}>Show it</Button>
          <Button variant="primary" data-autofocus onClick={keep}>
            Cancel
          </Button>
        </>
      }
    >
      <p className="dialog-message">
        This server asks to see your notes password itself. If your notes were ever encrypted, cancel.
      </p>
    </Dialog>
  );
}
