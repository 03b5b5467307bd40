// Without one of its files the page stays blank: the line broke while it came, or a network that wants a sign-in
// answered with its own page, which browsers may keep for months. `theme.js` asks for this when the start fails: the
// files are fetched anew until each came whole, and then the page.
const named = document.querySelectorAll("script[src], link:is([rel=modulepreload], [rel=stylesheet])");
// Extensions put files into the page that it may not read.
const own = Array.from(named, ({ src, href }) => new URL(src || href)).filter(
  ({ origin }) => origin === location.origin,
);
const comesWhole = async (file) => {
  try {
    const answer = await fetch(file, { cache: "reload" });
    await answer.blob();
    // A file that is gone has another name in a newer page.
    return answer.status === 404 || (answer.ok && !/html/.test(answer.headers.get("Content-Type")));
  } catch {
    return false;
  }
};
await Promise.all(
  own.map(async (file) => {
    while (!(await comesWhole(file))) await new Promise((resolve) => setTimeout(resolve, 3000));
  }),
);
// Not twice in a minute: a start that fails otherwise each time must not reload it for ever.
const { reloadedAt = 0 } = history.state ?? {};
if (!document.querySelector("#root > *") && Math.abs(Date.now() - reloadedAt) > 60_000) {
  history.replaceState({ ...history.state, reloadedAt: Date.now() }, "");
  location.reload();
}
