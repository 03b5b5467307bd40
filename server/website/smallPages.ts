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

const style = `
  :root { color-scheme: light dark; --canvas: #fbfbfd; --text: #16171b; --accent: #0c9a63; --on-accent: #fff }
  @media (prefers-color-scheme: dark) {
    :root { --canvas: #111215; --text: #ececf1; --accent: #34d399; --on-accent: #111215 }
  }
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; justify-items: center; gap: 20px;
    padding: 24px; box-sizing: border-box; text-align: center; background: var(--canvas); color: var(--text);
    font: 17px/1.5 "IBM Plex Sans", "IBM Plex Sans Arabic", system-ui, sans-serif }
  p { margin: 0 }
  a { padding: 10px 20px; border-radius: 10px; background: var(--accent); color: var(--on-accent);
    text-decoration: none; font-weight: 600 }`;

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
  return new Response(page, { status, headers });
}

export function notFoundPage(): Response {
  const sentence = "There is nothing at this address.";
  return smallPage(404, { lang: "en", sentence, button: "Open Ruvel", href: "/" });
}

/** Seen when a phone's browser does not hand the end of a Google sign-in to the app by itself. */
export function googleDonePage(lang: "en" | "ar", href: string): Response {
  const texts =
    lang === "ar"
      ? { sentence: "عُد إلى تطبيق Ruvel لإكمال تسجيل الدخول.", button: "فتح التطبيق" }
      : { sentence: "Go back to the Ruvel app to finish signing in.", button: "Open the app" };
  return smallPage(200, { lang, href, ...texts });
}
