import { parseChatEmphasis } from "../../agent/chats/chatEmphasis.ts";
import { lineOf } from "./replyLines.ts";

/** What the agent answers: headings, items and a little emphasis. Nothing else of Markdown is read. */
export function AgentRichText({ text }: { text: string }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added at the end
  return text.split(/\r?\n/).map((line, index) => <ReplyLine key={index} text={line} />);
}

function ReplyLine({ text }: { text: string }) {
  const line = lineOf(text);
  if (line.kind === "gap") return <div className="agent-gap" />;
  if (line.kind === "item")
    return (
      <div className="agent-item" dir="auto">
        <span>{line.mark}</span>
        <span>
          <Emphasis text={line.text} />
        </span>
      </div>
    );
  const Line = line.kind === "heading" ? "h4" : "p";
  return (
    <Line dir="auto">
      <Emphasis text={line.text} />
    </Line>
  );
}

function Emphasis({ text }: { text: string }) {
  return parseChatEmphasis(text).map(({ text: words, bold, italic, code }, index) => {
    const Mark = code ? "code" : bold ? "b" : italic ? "i" : "span";
    // biome-ignore lint/suspicious/noArrayIndexKey: runs have no other name
    return <Mark key={index}>{words}</Mark>;
  });
}
