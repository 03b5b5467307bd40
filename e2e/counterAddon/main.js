// An add-on as somebody outside would write it, by src/addons/api/README.md alone.
const { createElement, useEffect, useState } = globalThis.__norviShared.react;

/**
 * A block without data counts from 0. Adding starts from the block's state at the moment of the
 * change and not from the number last drawn, so two quick presses count twice.
 */
function Counter({ block, readOnly, onChange }) {
  const count = block.data?.count ?? 0;
  // Fails while drawing, which lets a test see how the page copes with a broken block.
  if (count === 13) throw new Error("Thirteen is too much");
  const add = () =>
    onChange((now) => ({ data: { count: (now.data?.count ?? 0) + 1 }, text: `${count + 1}` }));
  return createElement("button", { type: "button", disabled: readOnly, onClick: add }, `Counted ${count}`);
}

/** Ruvel, from the moment the add-on is turned on. */
let context;

function Overview({ close }) {
  const [pages, setPages] = useState(context.workspace.get()?.workspace.pages ?? {});
  // What subscribe returns is handed to React as the clean-up for when the view closes.
  useEffect(() => context.workspace.subscribe(({ workspace }) => setPages(workspace.pages)), []);
  const page = Object.values(pages).find(({ title }) => title === "Tally");
  return createElement(
    "div",
    null,
    createElement("p", null, `Pages: ${Object.keys(pages).length}`),
    page &&
      createElement(
        "button",
        { type: "button", onClick: () => context.navigate(page.id) },
        "Go to the tally",
      ),
    createElement("button", { type: "button", onClick: close }, "Leave"),
  );
}

export default function activate(ruvel) {
  // Set before anything is registered, because the view reads it as soon as it is drawn.
  context = ruvel;
  if (context.storage.get("breaks")) throw new Error("It is broken");

  context.registerBlock("counter", { Render: Counter });
  context.registerView("overview", { title: "Counters", keys: "Mod+Shift+K", Render: Overview });
  const timer = setInterval(() => document.body.setAttribute("data-counter-runs", ""), 50);
  return () => {
    // With the timer still running, the mark would be back on the body within 50 milliseconds.
    clearInterval(timer);
    document.body.removeAttribute("data-counter-runs");
  };
}
