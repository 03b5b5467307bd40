// Sets the theme before the first paint, so that nothing flashes, and fetches the texts of the interface's language
// beside its code. The interface follows from there.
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

// Without one of its files the page would stay blank. Later, people write already.
addEventListener("error", () => document.readyState === "complete" || import("/freshFiles.js"), true);
