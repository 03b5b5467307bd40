/** Who changes the notes: locks and the notes password bind some more than others. */
export type Author =
  /** Whoever sits in front of the screen. */
  | "person"
  /** The same person with what they began earlier: an upload or a draft that ends on a page locked meanwhile. */
  | "earlier"
  | "undo"
  /** Whole pages that come from a file, a backup or another workspace. */
  | "import"
  | "addon"
  | "agent"
  /** A program outside, with the rights that the person gave it. */
  | "app";

const sentences = {
  closed: () => "No workspace is open",
  viewer: () => "This workspace is read-only right now",
  locked: (title: string) => `“${title}” is locked. Unlock it first.`,
  password: (title: string) => `“${title}” is locked with your notes password.`,
};

/** Why a change of the notes was not made; nothing of it was. */
export class Refusal {
  /**
   * "closed": no workspace is open yet. "viewer": the person may only look. "locked": a page or row is locked
   * against edits. "password": it needs the notes password.
   */
  readonly reason: keyof typeof sentences;
  /** The page that keeps its content. That of a row has the id under which the row opens as a page. */
  readonly page: { id: string; title: string } | undefined;

  constructor(reason: Refusal["reason"], page?: Refusal["page"]) {
    this.reason = reason;
    this.page = page;
  }

  /** The reason as a sentence for people. */
  get message(): string {
    return sentences[this.reason](this.page?.title || "Untitled");
  }
}
