type Typesetter = typeof import("katex").default;

/** "mathml" needs no style sheet and suits equations within a text. */
type TexOutput = "htmlAndMathml" | "mathml";

let typesetter: Typesetter | null = null;
let loading: Promise<void> | null = null;

/** Fetches the typesetter, which is large, when the first equation is shown. */
export function loadTypesetter(): Promise<void> {
  loading ??= import("katex").then(
    (module) => {
      typesetter = module.default;
    },
    (error) => {
      loading = null;
      throw error;
    },
  );
  return loading;
}

const escapes: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };
const asPlainText = (source: string) => source.replace(/[&<>]/g, (char) => escapes[char] ?? char);

/**
 * TeX as HTML text. It never fails: a fault is shown within the result, and until `loadTypesetter`
 * has finished the source itself is. Sources come from other people's pages, so they can neither
 * link, load nor style anything, nor grow without end.
 */
export function renderTex(source: string, displayMode: boolean, output: TexOutput = "htmlAndMathml"): string {
  const tex = typeof source === "string" ? source : "";
  if (!typesetter) return asPlainText(tex);
  try {
    return typesetter.renderToString(tex, {
      displayMode,
      output,
      throwOnError: false,
      errorColor: "var(--danger)",
      strict: "ignore",
      trust: false,
      maxSize: 20,
      maxExpand: 1000,
    });
  } catch {
    return asPlainText(tex);
  }
}
