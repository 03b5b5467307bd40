/*
 * Turns an address that is typed in into a link over the text that was selected when the dialog
 * was asked for. The request holds that earlier text with its offsets, and both ways out of the
 * dialog carry these over to the block's newest text, so that edits made meanwhile do not shift
 * them. Submitting stores the linked text through `writeText`; cancelling only puts the selection
 * back.
 */
import { useState } from "react";
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import { carryOffset } from "../../../model/merge/carryOffset.ts";
import { normalizeLink } from "../../../model/text/links.ts";
import { Button } from "../../../ui/Button.tsx";
import { Dialog } from "../../../ui/dialog/Dialog.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import type { BlockList, EditorPopover } from "../../blockList.ts";
import { focusBlock } from "../focusBlock.ts";
import { linkText } from "../inline/editText.ts";
import { writeText } from "./formatBlock.ts";

interface LinkDialogProps {
  list: BlockList;
  request: Extract<EditorPopover, { kind: "link" }>;
  onClose(): void;
}

/** Asks where a link leads, and makes it at the text that was selected. */
export function LinkDialog({ list, request, onClose }: LinkDialogProps) {
  const { blockId } = request;
  const [address, setAddress] = useState("");
  const [isRefused, setRefused] = useState(false);

  /** The block's newest text, and where the selection stands in it by now. */
  const current = () => {
    const block = list.find(blockId);
    const text = block && isTextBlock(block) ? block.content : "";
    // With "see this now" asked for and "Please see this now" stored by now, the word's offsets 4
    // and 8 become 11 and 15.
    const at = (offset: number) => carryOffset(request.text, text, offset);
    return { text, start: at(request.start), end: at(request.end) };
  };
  const cancel = () => {
    const { start, end } = current();
    onClose();
    focusBlock(blockId, [start, end]);
  };
  const submit = () => {
    const href = normalizeLink(address);
    // An address that cannot become a link, such as one with `javascript:`, leaves the dialog open
    // and the text untouched.
    if (!href) return setRefused(true);
    const { text, start, end } = current();
    const linked = linkText(text, start, end, href);
    onClose();
    // Start and end are the same here, so nothing stays selected and the caret stands behind the
    // link.
    writeText(list, blockId, { text: linked.text, start: linked.caret, end: linked.caret });
  };

  return (
    <Dialog title="Link" width={400} onClose={cancel}>
      <form
        className="link-dialog"
        onSubmit={(event) => {
          event.preventDefault();
          submit();
        }}
      >
        <TextField
          label="Link address"
          data-autofocus
          dir="ltr"
          inputMode="url"
          autoComplete="off"
          value={address}
          error={isRefused ? "That does not look like a web address." : undefined}
          onChange={(event) => {
            setAddress(event.target.value);
            setRefused(false);
          }}
        />
        <div className="link-dialog-buttons">
          <Button onClick={cancel}>Cancel</Button>
          <Button type="submit" variant="primary" disabled={!address.trim()}>
            Add link
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
