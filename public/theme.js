// Sets the theme before the first paint, so that nothing flashes, and fetches the texts of the interface's language
// beside its code. The interface follows from there, also where the browser keeps a foreign page as a part of it.
(() => {
  const read = (key) => {
    try {
      return localStorage.getItem(key);
    } catch {
      // Without storage the system decides, and the texts are English.
      return null;
    }
  };
  const theme = read("norvi-theme") || "system";
  const isDark =
    theme === "dark" || (theme !== "light" && matchMedia("(prefers-color-scheme: dark)").matches);
  document.documentElement.dataset.theme = isDark ? "dark" : "light";

  const { arabic } = document.currentScript.dataset;
  if (!arabic || read("norvi.language") !== "ar") return;
  const texts = document.createElement("link");
  texts.rel = "modulepreload";
  texts.href = arabic;
  document.head.append(texts);
})();

// A network that wants a sign-in may answer with its own page under the names of files. Browsers hold on to that long
// after, and Ruvel would stay blank: such files are fetched anew, and then the page.
(() => {
  const files = 'script[src], link:is([rel="modulepreload"], [rel="stylesheet"])';
  const isForeign = async (address, cache) => {
    const { ok, headers } = await fetch(address, { cache });
    return !ok || /html/.test(headers.get("Content-Type"));
  };
  const mend = async ({ target }) => {
    // Later, people write already.
    if (document.readyState === "complete" || !(target instanceof Element && target.matches(files))) return;
    removeEventListener("error", mend, true);
    const areMended = await Promise.all(
      Array.from(
        document.querySelectorAll(files),
        async ({ src, href }) =>
          (await isForeign(src || href, "force-cache")) && !(await isForeign(src || href, "reload")),
      ),
    );
    if (areMended.includes(true)) location.reload();
  };
  addEventListener("error", mend, true);
})();
