import { desktop, phone } from "../platform/shell.ts";

/** Adapts the page to the shell that shows it. */
export function setUpDocument(): void {
  refuseStrayFiles();
  if (phone()) setUpPhone();
  if (!CSS.supports("field-sizing", "content")) {
    void import("../ui/fields/growingFields.ts").then(({ growFields }) => growFields());
  }
  const confirm = window.confirm.bind(window);
  // The desktop window loses the keyboard to the box.
  window.confirm = (message) => {
    const answer = confirm(message);
    desktop()?.window?.refocus?.();
    return answer;
  };
}

/** A file that nothing takes would open in the window, in place of the interface. */
function refuseStrayFiles(): void {
  for (const type of ["dragover", "drop"] as const) {
    window.addEventListener(type, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "none";
    });
  }
}

function setUpPhone(): void {
  const policy = document.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content =
    "script-src 'self' 'wasm-unsafe-eval'; worker-src 'self' blob:; object-src 'none'; base-uri 'self'";
  document.head.prepend(policy);
  document.documentElement.classList.add("native");
  document
    .querySelector<HTMLMetaElement>('meta[name="viewport"]')
    ?.setAttribute("content", "width=device-width, initial-scale=1, maximum-scale=1, viewport-fit=cover");
}
