import { z } from "zod";

/** One answer of the stand-in, whatever form it is asked in. Everything may be left out. */
export const replySchema = z.object({
  /** Whose answer it is. */
  from: z.enum(["model", "speech"]).default("model"),
  text: z.string().default(""),
  /** Tools to call. Arguments given as a text go out as they stand, readable or not. */
  calls: z
    .array(
      z.object({
        name: z.string(),
        arguments: z.union([z.string(), z.record(z.string(), z.unknown())]).default({}),
      }),
    )
    .default([]),
  /** What the answer cites. */
  sources: z.array(z.object({ url: z.string(), title: z.string().default("") })).default([]),
  /** Who speaks, for speech services that tell them apart. */
  turns: z.array(z.object({ speaker: z.string(), text: z.string() })).optional(),
  /** Tokens. A streamed answer tells them when the request asks for it, or when they are given here. */
  usage: z.object({ input: z.number(), output: z.number() }).optional(),
  /** "length" for an answer that was cut short. */
  finish: z.string().optional(),
  /** An answer that is a failure, with the sentence in `text`. */
  status: z.number().int().min(400).max(599).optional(),
  /** Seconds, as the header Retry-After. */
  retryAfter: z.number().optional(),
  /**
   * What goes wrong after the text was sent: an error told in the stream, a line that is no JSON, an end without
   * a last word, or a connection that breaks.
   */
  fault: z.enum(["error", "broken line", "early end", "cut"]).optional(),
  /** Milliseconds before the answer begins, and between two events of a stream. */
  delay: z.number().nonnegative().default(0),
  pause: z.number().nonnegative().default(0),
  /** Letters in one event of a stream. */
  pieceLength: z.number().int().positive().default(12),
});
export type Reply = z.output<typeof replySchema>;

/** One reply, or several in their order. */
export const scriptSchema = z.union([z.array(replySchema), replySchema.transform((reply) => [reply])]);

export const tokensOf = (text: string): number => Math.ceil(text.length / 4);

export const pieces = (text: string, length: number): string[] =>
  text.match(new RegExp(`[^]{1,${length}}`, "gu")) ?? [];

export const callArguments = ({ arguments: given }: Reply["calls"][number]): string =>
  typeof given === "string" ? given : JSON.stringify(given);
