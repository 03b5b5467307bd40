/*
 * Shows the web address stored in a block as a player, picture, sound or link card, or asks for an
 * address while there is none it can use. The record keeps just the address and the caption; what
 * kind of thing to show is worked out again by recognizeEmbed at each render. An address typed or
 * pasted into the prompt goes through submit into the record, and the next render then finds a
 * target and leaves the prompt. Replacing an embed empties the stored address, which brings the
 * prompt back.
 */
import { ExternalLink, Link, MonitorPlay, RefreshCw } from "lucide-react";
import { type ClipboardEvent, type FormEvent, useState } from "react";
import { openLink } from "../../../api/links.ts";
import type { EmbedBlock as EmbedRecord } from "../../../model/records.ts";
import { linkHost } from "../../../model/text/links.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { BlockPrompt } from "../BlockPrompt.tsx";
import { CaptionField } from "../CaptionField.tsx";
import { type EmbedTarget, isVideoFile, recognizeEmbed } from "./embedTarget.ts";
import "./embedBlock.css";

function EmbedContent({ target, caption }: { target: EmbedTarget; caption: string }) {
  const { kind, src, href, host } = target;
  if (kind === "video" && src) {
    // biome-ignore lint/a11y/useMediaCaption: somebody else's film comes with the captions it has
    if (isVideoFile(src)) return <video className="embed-video" src={src} controls preload="metadata" />;
    return (
      <iframe
        className="embed-video"
        src={src}
        title={`Embedded video from ${host}`}
        allow="accelerometer; clipboard-write; encrypted-media; gyroscope; picture-in-picture"
        sandbox="allow-scripts allow-same-origin allow-presentation"
        referrerPolicy="strict-origin-when-cross-origin"
        loading="lazy"
        allowFullScreen
      />
    );
  }
  if (kind === "image") {
    return (
      <img
        className="embed-image"
        src={src}
        alt={caption || `Image from ${host}`}
        referrerPolicy="no-referrer"
        draggable={false}
      />
    );
  }
  // biome-ignore lint/a11y/useMediaCaption: somebody else's recording comes as it is
  if (kind === "audio") return <audio className="embed-audio" src={src} controls preload="metadata" />;
  // What is left is a link, which has no src. The card opens href through openLink, and its
  // heading comes from linkHost because host is empty for a mail address.
  return (
    <button type="button" className="bookmark" data-navigates onClick={() => void openLink(href)}>
      <Link size={18} />
      <span className="bookmark-text" translate="no" dir="ltr">
        <strong>{linkHost(href)}</strong>
        <span>{href}</span>
      </span>
      <ExternalLink size={16} className="points-along" />
    </button>
  );
}

export function EmbedBlock({ block, onUpdate }: BlockKindProps<EmbedRecord>) {
  // A draft for the field, taken from the record at the first render only; later changes of
  // block.url do not reach it by themselves.
  const [text, setText] = useState(block.url);
  const [error, setError] = useState("");
  const setUrl = (url: string) => onUpdate((embed) => ({ ...embed, url }));

  // Blank input is ignored without an error. Otherwise the address is recognized first, and the
  // record changes only when that succeeds, so a faulty entry stays in the field beside its
  // message. What is stored is the normalized href, not the words typed or the player's address.
  function submit(address: string): void {
    if (!address.trim()) return;
    const target = recognizeEmbed(address.trim());
    setError(target ? "" : "That does not look like a web address.");
    if (target) setUrl(target.href);
  }

  // An empty url and a stored one that is not recognized both give null, so either shows the
  // prompt instead of a broken frame.
  const target = block.url ? recognizeEmbed(block.url) : null;
  if (!target) {
    return (
      <BlockPrompt
        icon={MonitorPlay}
        title="Embed a link"
        hint="Paste a YouTube or Vimeo video, an image, an audio file, or any article."
        error={error}
      >
        <form
          className="embed-form"
          onSubmit={(event: FormEvent) => {
            event.preventDefault();
            submit(text);
          }}
        >
          <input
            className="text-field"
            dir="ltr"
            inputMode="url"
            placeholder="https://…"
            aria-label="Web address"
            value={text}
            onChange={(event) => {
              setText(event.target.value);
              setError("");
            }}
            onPaste={(event: ClipboardEvent) => {
              // A paste replaces the whole field and is submitted at once. The pasted words are
              // passed on directly, because the new text state is not visible to this handler
              // until the next render. A paste without plain text is left to the browser.
              const pasted = event.clipboardData.getData("text/plain");
              if (!pasted) return;
              event.preventDefault();
              setText(pasted);
              submit(pasted);
            }}
          />
          <Button type="submit">Embed</Button>
        </form>
      </BlockPrompt>
    );
  }
  return (
    <figure className="embed">
      <div className="embed-frame">
        <EmbedContent target={target} caption={block.caption} />
        <div className="kind-tools" role="toolbar" aria-label="Embed">
          <IconButton
            icon={ExternalLink}
            label="Open in browser"
            data-navigates
            onClick={() => void openLink(target.href)}
          />
          <IconButton
            icon={RefreshCw}
            label="Replace this embed"
            onClick={() => {
              // The draft is refilled before the address is cleared, so the prompt opens with the
              // current address ready to be changed.
              setText(block.url);
              setUrl("");
            }}
          />
        </div>
      </div>
      <CaptionField
        placeholder="Write a caption…"
        value={block.caption}
        onChange={(caption) => onUpdate((embed) => ({ ...embed, caption }))}
      />
    </figure>
  );
}
