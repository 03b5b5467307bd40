/*
 * Opens dialogs from plain functions, so code outside any component can ask or tell the person
 * something. Each call gets a React root of its own on the page, which goes away when the dialog
 * closes. The questions return a promise that settles with the person's choice, and closing
 * without a choice counts as the answer that loses nothing. The notices return at once and wait
 * for nobody.
 */
import { createRoot } from "react-dom/client";
import { Button } from "../../ui/Button.tsx";
import { CopyButton } from "../../ui/CopyButton.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextArea } from "../../ui/fields/TextField.tsx";

/**
 * Longer lists are cut here, so that a dialog about hundreds of pages keeps a readable size.
 */
const mostNamed = 12;

/**
 * With 14 titles it lists 12 and adds "And 2 more."; with 12 or fewer the extra line is left out.
 * An empty title shows as "Untitled", which may be translated, while real titles are marked as not
 * to be.
 */
function PageNames({ titles }: { titles: readonly string[] }) {
  const more = titles.length - mostNamed;
  return (
    <>
      <ul>
        {titles.slice(0, mostNamed).map((title, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two pages may have one title, and nothing moves
          <li key={at} dir="auto" translate={title ? "no" : undefined}>
            {title || "Untitled"}
          </li>
        ))}
      </ul>
      {more > 0 && <p className="dialog-message">{`And ${more.toLocaleString()} more.`}</p>}
    </>
  );
}

/** Shows a dialog over whatever is on the screen: notes are kept in step whichever page that is. */
function show(draw: (close: () => void) => React.ReactNode): void {
  // A container of its own lets several dialogs be open at once without sharing state. Being a
  // separate root, it gets no context from the app's own tree, so what is drawn here can't rely on
  // the app's providers.
  const element = document.body.appendChild(document.createElement("div"));
  const root = createRoot(element);
  // The draw function runs once, at this point. The dialog keeps the values it was opened with,
  // and later changes in the caller don't reach it.
  root.render(
    draw(() => {
      // React lets go of the tree first, then the empty element leaves the page. Without the
      // second step each dialog would leave a div behind.
      root.unmount();
      element.remove();
    }),
  );
}

/** Without a seal anybody who keeps the server could have written these pages. Whoever just presses Enter leaves them. */
export function askToTake(titles: readonly string[]): Promise<boolean> {
  // Settles only through one of the handlers below, so the caller waits for as long as the dialog
  // is open.
  return new Promise((resolve) =>
    show((close) => {
      // Calling it with a choice gives back the handler for that choice. The dialog is gone before
      // the promise resolves, so a dialog that the caller opens next doesn't lie on top of this
      // one.
      const answer = (isTaken: boolean) => () => {
        close();
        resolve(isTaken);
      };
      return (
        <Dialog
          title="Take pages that are not encrypted?"
          onClose={answer(false)}
          width={430}
          footer={
            <>
              <Button onClick={answer(true)}>Take them</Button>
              <Button variant="primary" data-autofocus onClick={answer(false)}>
                Leave them
              </Button>
            </>
          }
        >
          <p className="dialog-message">
            Your notes are private, but the server sent these pages without encryption. Take them only if they
            were in your cloud copy before you chose a notes password: anybody who runs the server could have
            written them.
          </p>
          <PageNames titles={titles} />
        </Dialog>
      );
    }),
  );
}

/**
 * Returns as soon as the dialog is on the page; there is no way to learn when it was closed. An
 * empty list of titles draws no list at all.
 */
function tell(title: string, message: string, titles: readonly string[] = []): void {
  show((close) => (
    <Dialog
      title={title}
      onClose={close}
      width={430}
      footer={
        <Button variant="primary" data-autofocus onClick={close}>
          Close
        </Button>
      }
    >
      <p className="dialog-message">{message}</p>
      {titles.length > 0 && <PageNames titles={titles} />}
    </Dialog>
  ));
}

/**
 * The titles are those of the pages that were moved to the trash.
 */
export const tellTrashed = (titles: readonly string[]): void =>
  tell(
    "The server lost some of your pages",
    "It calls them deleted, but none of your devices said so. They are in the trash, from where you can restore them.",
    titles,
  );

export const tellRestored = (): void =>
  tell(
    "The server was restored from a backup",
    "This device joined its notes with the backup and sends what it lacks. Earlier states of a page are in its version history.",
  );

/** A sealed workspace would lie here readable. Whoever only closes the question loses nothing. */
export function askToKeep(name: string): Promise<boolean> {
  // Unlike in askToTake, closing the dialog means yes here, because keeping is the choice that
  // loses nothing. Only the "Let it go" button resolves to false.
  return new Promise((resolve) =>
    show((close) => {
      const answer = (isKept: boolean) => () => {
        close();
        resolve(isKept);
      };
      return (
        <Dialog
          title="Keep this workspace on this device?"
          onClose={answer(true)}
          width={430}
          footer={
            <>
              <Button onClick={answer(false)}>Let it go</Button>
              <Button variant="primary" data-autofocus onClick={answer(true)}>
                Keep it
              </Button>
            </>
          }
        >
          <p className="dialog-message">
            The server was restored from a backup that doesn't have this encrypted workspace. This device can
            keep it as a private one, which is stored here without encryption.
          </p>
          <PageNames titles={[name]} />
        </Dialog>
      );
    }),
  );
}

/** Ends once the person needs the words no more. */
export function offerWords(name: string, words: string): Promise<void> {
  // Resolves without a value however the dialog is closed, so the caller can't tell whether the
  // words were copied. After that nothing here holds them any more, so the caller should drop its
  // own copy only once this has settled.
  return new Promise((resolve) =>
    show((close) => {
      // Both the button and the dialog's own closing come through here, so neither can leave the
      // caller waiting.
      const end = () => {
        close();
        resolve();
      };
      return (
        <Dialog
          title="Your last words were not sent"
          onClose={end}
          width={430}
          footer={
            <>
              <CopyButton text={words} />
              <Button variant="primary" onClick={end}>
                Close
              </Button>
            </>
          }
        >
          <p className="dialog-message">{`You no longer have access to ${name}.`}</p>
          <TextArea
            // Whoever is typing must not close this by Enter.
            data-autofocus
            readOnly
            rows={8}
            label="What you wrote was not saved there. Copy it to keep it."
            value={words}
            translate="no"
          />
        </Dialog>
      );
    }),
  );
}

/**
 * The names are workspaces, not pages, but they go through the same list with the same cut after
 * twelve.
 */
export const tellKept = (names: readonly string[]): void =>
  tell(
    "The server was restored from a backup",
    "The backup is older than your place in these workspaces. This device kept what it held of them, as private workspaces.",
    names,
  );

/**
 * With nothing kept, an empty array shows the message alone.
 */
export const tellSignedOut = (kept: readonly string[]): void =>
  tell(
    "The server was restored from a backup",
    "Sign in again. If the server doesn't know your account any more, create it again with the same email address: this device kept your notes.",
    kept,
  );

export const tellCopyLost = (): void =>
  tell(
    "The server was restored from a backup",
    "The backup doesn't have the cloud copy of your private notes. They are still on this device: turn on cloud sync again in the settings.",
  );

export const tellBroughtOver = (names: readonly string[]): void =>
  tell(
    "Your earlier notes are here",
    "This device kept the notes of your earlier account with this email address. They are now private workspaces.",
    names,
  );
