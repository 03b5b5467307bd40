import { slots } from "../seams/slots.ts";
import { lazyCode, lazyPart } from "../ui/lazyPart.tsx";

/** Lets pages show and edit databases. Their code comes when a page first needs it. */
export function registerDatabases(): void {
  slots.database.fill(
    lazyPart(() => import("./views/DatabaseBlockView.tsx").then((file) => file.DatabaseBlockView), {
      isUrgent: true,
    }),
  );
  slots.linkedView.fill(
    lazyPart(() => import("./layouts/LinkedViewBlock.tsx").then((file) => file.LinkedViewBlock)),
  );
  registerButtonActions();
}

/** Lets buttons on pages do more than insert their template. */
function registerButtonActions(): void {
  const runner = lazyCode(() =>
    import("./cells/button/runButtonActions.ts").then((file) => file.runButtonActions),
  );
  slots.buttonActions.fill({
    run: (press) => {
      // At once when it can be: what a press opens is otherwise taken for a pop-up.
      if (runner.part) runner.part(press);
      else void runner.fetch().then((run) => run(press));
    },
    Editor: lazyPart(() =>
      import("./properties/button/ButtonActionsEditor.tsx").then((file) => file.ButtonActionsEditor),
    ),
  });
}
