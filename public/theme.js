// Sets the theme before the first paint, so that nothing flashes. The interface follows from there.
(() => {
  let theme = "system";
  try {
    theme = localStorage.getItem("norvi-theme") || theme;
  } catch {
    // Without storage the system decides.
  }
  const isDark =
    theme === "dark" || (theme !== "light" && matchMedia("(prefers-color-scheme: dark)").matches);
  document.documentElement.dataset.theme = isDark ? "dark" : "light";
})();
