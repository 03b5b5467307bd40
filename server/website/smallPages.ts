/** Pages that the server writes itself, for people who come by a link that the interface does not open. */

export function escapeHtml(text: string): string {
  const entities: Record<string, string> = {
    "&": "&amp;",
    "<": "&lt;",
    ">": "&gt;",
    '"': "&quot;",
    "'": "&#39;",
  };
  return text.replace(/[&<>"']/g, (character) => entities[character] ?? character);
}

/** The interface's own colours: `src/ui/tokens.css` does not reach these pages. */
const style = `
  :root { color-scheme: light dark; --canvas: oklch(0.995 0.003 95); --text: oklch(0.27 0.012 95);
    --accent: oklch(0.5 0.115 157); --on-accent: oklch(0.99 0.01 157) }
  @media (prefers-color-scheme: dark) {
    :root { --canvas: oklch(0.205 0.006 120); --text: oklch(0.92 0.006 110);
      --accent: oklch(0.72 0.145 157); --on-accent: oklch(0.2 0.04 157) }
  }
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; justify-items: center; gap: 20px;
    padding: 24px; box-sizing: border-box; text-align: center; background: var(--canvas); color: var(--text);
    font: 17px/1.5 "IBM Plex Sans", "IBM Plex Sans Arabic", system-ui, sans-serif }
  p { margin: 0; max-width: 56ch }
  a { padding: 10px 18px; border-radius: 8px; background: var(--accent); color: var(--on-accent);
    text-decoration: none; font-weight: 500 }`;

const headers = {
  "Content-Type": "text/html; charset=utf-8",
  "Cache-Control": "no-store",
  "Referrer-Policy": "no-referrer",
  "Content-Security-Policy":
    "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'",
};

interface SmallPage {
  lang: "en" | "ar";
  sentence: string;
  button: string;
  href: string;
}

function smallPage(status: number, { lang, sentence, button, href }: SmallPage): Response {
  const page = `<!doctype html>
<html lang="${lang}" dir="${lang === "ar" ? "rtl" : "ltr"}">
<head><meta charset="utf-8"><title>Ruvel</title>
<meta name="viewport" content="width=device-width, initial-scale=1"><style>${style}</style></head>
<body><p>${escapeHtml(sentence)}</p><a href="${escapeHtml(href)}">${escapeHtml(button)}</a></body>
</html>
`;
  // The adapter writes the length of the page into what it is given.
  return new Response(page, { status, headers: { ...headers } });
}

/** Behind the link of a page that is shared no more. */
export function sharedNoMorePage(): Response {
  const sentence = "This page is no longer shared.";
  return smallPage(404, { lang: "en", sentence, button: "Open Ruvel", href: "/" });
}

export function notFoundPage(): Response {
  const sentence = "There is nothing at this address.";
  return smallPage(404, { lang: "en", sentence, button: "Open Ruvel", href: "/" });
}

/** Seen where a proxy does not pass the host on, or by whoever comes by another name of the machine. */
export function wrongHostPage(host: string, publicUrl: string): Response {
  const sentence = `Ruvel answers at ${publicUrl}, and this request came for the host “${host}”. If that is where you are, the proxy in front of Ruvel has to pass the header Host on.`;
  return smallPage(421, { lang: "en", sentence, button: "Open Ruvel", href: `${publicUrl}/` });
}

/** Seen when a phone's browser does not hand the end of a Google sign-in to the app by itself. */
export function googleDonePage(lang: "en" | "ar", href: string): Response {
  const texts =
    lang === "ar"
      ? { sentence: "عُد إلى تطبيق Ruvel لإكمال تسجيل الدخول.", button: "فتح التطبيق" }
      : { sentence: "Go back to the Ruvel app to finish signing in.", button: "Open the app" };
  return smallPage(200, { lang, href, ...texts });
}
