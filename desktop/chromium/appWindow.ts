import { desktopFailures } from "../../src/platform/desktopFailures.ts";
import type { HostOperations, HostRooms, HostWindow } from "../operations/hostOperations.ts";
import type { Call, PageEvents, WindowOperations } from "../page/wire.ts";
import { giveFiles, type PageContext, takeFiles } from "./callFiles.ts";
import type { BrowserEvent, Pipe } from "./pipe.ts";

type Operation = (...args: unknown[]) => Promise<unknown>;

/** Whose message is meant for people. */
const sentences = new Set<string>(Object.values(desktopFailures).map(({ message }) => message));

/** What a page has not saved by then it leaves for the next start. */
const closingTime = 3000;

interface ContextCreated {
  context: { id: number; origin: string; auxData?: { frameId?: string; isDefault?: boolean } };
}

/** What the program needs to know to serve a window. */
export interface WindowSurroundings {
  pipe: Pipe;
  origin: string;
  rooms: HostRooms;
  ownOperations(window: AppWindow): WindowOperations;
  log(attempt: string, error: unknown): void;
}

/** A window that shows the interface, and the calls of its page. */
export class AppWindow implements HostWindow {
  readonly targetId: string;
  readonly sessionId: string;
  readonly #surroundings: WindowSurroundings;
  readonly #rooms: Record<string, object>;
  readonly #closing = new AbortController();
  readonly #running = new Set<Promise<void>>();
  /** Calls begin in the order in which they were made, also when the files of one take longer. */
  #taking: Promise<void> = Promise.resolve();
  /** The page's own scripts; frames in it have others, and are not heard. */
  #contextId: number | null = null;
  /** What is to be told once there is a page. */
  #untold: [event: string, args: unknown[]][] = [];
  #onStay: () => void = () => {};
  #setEnded: () => void = () => {};
  readonly #ended = new Promise<void>((resolve) => {
    this.#setEnded = resolve;
  });
  frontAt = Date.now();

  constructor(targetId: string, sessionId: string, surroundings: WindowSurroundings) {
    this.targetId = targetId;
    this.sessionId = sessionId;
    this.#surroundings = surroundings;
    this.#rooms = { window: surroundings.ownOperations(this) };
    for (const name of Object.keys(surroundings.rooms) as (keyof HostOperations)[]) {
      const operations = surroundings.rooms[name]?.connect(this);
      if (operations) this.#rooms[name] = operations;
    }
  }

  /** Whether the interface has begun to run here. */
  get hasPage(): boolean {
    return this.#contextId !== null;
  }

  get closed(): AbortSignal {
    return this.#closing.signal;
  }

  tell<Event extends keyof PageEvents>(event: Event, ...args: PageEvents[Event]): void {
    if (this.#contextId === null) this.#untold.push([event, args]);
    else this.#evaluate(`ruvelEnd.hear(${JSON.stringify(event)}, ${asLiteral(JSON.stringify(args))})`);
  }

  async server(): Promise<string | null> {
    if (this.#contextId === null) return null;
    const { result } = await this.#surroundings.pipe.send<{ result: { value?: unknown } }>(
      "Runtime.evaluate",
      { expression: "ruvelEnd.server()", contextId: this.#contextId, returnByValue: true },
      this.sessionId,
    );
    return typeof result.value === "string" ? result.value : null;
  }

  /** What the browser reports of this window. */
  hear({ method, params }: BrowserEvent): void {
    if (method === "Runtime.executionContextCreated") {
      const { id, origin, auxData } = (params as unknown as ContextCreated).context;
      const isPage = auxData?.isDefault && auxData.frameId === this.targetId;
      if (isPage && origin === this.#surroundings.origin) this.#meetPage(id);
    } else if (method === "Runtime.bindingCalled") {
      const { payload, executionContextId } = params as { payload: string; executionContextId: number };
      if (executionContextId === this.#contextId) this.#take(payload, executionContextId);
    } else if (method === "Page.javascriptDialogOpening" && !params.hasBrowserHandler) {
      // Without a screen nobody else answers.
      const leave = { accept: params.type === "beforeunload" };
      this.#surroundings.pipe.send("Page.handleJavaScriptDialog", leave, this.sessionId).catch(() => {});
    } else if (method === "Page.javascriptDialogClosed" && !params.result) {
      this.#onStay();
    }
  }

  /** Lets the page save while all others are still there to merge with. */
  async prepareClosing(): Promise<void> {
    if (this.#contextId === null) return;
    const preparing = this.#surroundings.pipe.send(
      "Runtime.evaluate",
      { expression: "ruvelEnd.prepareClosing()", contextId: this.#contextId, awaitPromise: true },
      this.sessionId,
    );
    const longEnough = new Promise((resolve) => setTimeout(resolve, closingTime));
    await Promise.race([preparing.catch(() => {}), longEnough]);
  }

  /** Asks the page to end; false when its person was asked first, and wants to stay. */
  async close(): Promise<boolean> {
    const stays = new Promise<boolean>((resolve) => {
      this.#onStay = () => resolve(false);
    });
    await this.#surroundings.pipe.send("Page.close", {}, this.sessionId).catch(() => {});
    return Promise.race([stays, this.#ended.then(() => true)]);
  }

  #meetPage(contextId: number): void {
    this.#contextId = contextId;
    const untold = this.#untold;
    this.#untold = [];
    for (const [event, args] of untold) this.tell(event as keyof PageEvents, ...(args as [never, never]));
  }

  #evaluate(expression: string, contextId = this.#contextId): void {
    this.#surroundings.pipe
      .send("Runtime.evaluate", { expression, contextId }, this.sessionId)
      // The page has gone on or away meanwhile.
      .catch(() => {});
  }

  #take(payload: string, contextId: number): void {
    const page: PageContext = { sessionId: this.sessionId, contextId };
    const call = readCall(payload);
    const taken = this.#taking.then(() => this.#withFiles(page, call));
    this.#taking = taken.then(
      () => {},
      () => {},
    );
    const run = taken.then((ready) => this.#answer(page, ready)).catch(() => {});
    this.#running.add(run);
    void run.then(() => this.#running.delete(run));
  }

  async #withFiles(page: PageContext, call: Call): Promise<Call> {
    const args = await takeFiles(this.#surroundings.pipe, page, call.id, call.args);
    if (call.op !== "") return { ...call, args };
    // A call whose text was long came as a file.
    const whole = JSON.parse(Buffer.from(args[0] as Uint8Array).toString("utf8")) as Call;
    return this.#withFiles(page, whole);
  }

  async #answer(page: PageContext, { id, op, args }: Call): Promise<void> {
    try {
      const answer = await this.#operation(op)(...args);
      if (id === 0) return;
      const json = await giveFiles(this.#surroundings.pipe, page, id, answer);
      this.#evaluate(`ruvelEnd.answer(${id}, ${asLiteral(json)})`, page.contextId);
    } catch (error) {
      const message = this.#sentenceFor(op, error);
      if (id > 0) this.#evaluate(`ruvelEnd.answer(${id}, null, ${JSON.stringify(message)})`, page.contextId);
    }
  }

  #operation(op: string): Operation {
    const [roomName = "", name = ""] = op.split(".");
    const room = Object.hasOwn(this.#rooms, roomName) ? this.#rooms[roomName] : undefined;
    const operation = room && !(name in Object.prototype) && (room as Record<string, unknown>)[name];
    if (typeof operation !== "function") throw new Error(`There is no operation ${op}`);
    return operation.bind(room) as Operation;
  }

  #sentenceFor(op: string, error: unknown): string {
    const message = error instanceof Error ? error.message : "";
    if (sentences.has(message)) return message;
    this.#surroundings.log(op, error);
    const isFull = (error as NodeJS.ErrnoException).code === "ENOSPC";
    return (isFull ? desktopFailures.fullDisk : desktopFailures.refused).message;
  }

  /** The window is gone: resolves once everything that it asked for is done. */
  async end(): Promise<void> {
    this.#surroundings.pipe.endSession(this.sessionId);
    this.#closing.abort();
    while (this.#running.size > 0) await Promise.all(this.#running);
    this.#setEnded();
  }
}

function readCall(payload: string): Call {
  const end = payload.indexOf("\n");
  if (end < 0) return JSON.parse(payload);
  const call = JSON.parse(payload.slice(0, end)) as Call;
  return { ...call, args: [...call.args, payload.slice(end + 1)] };
}

/** JSON as an expression: read in one go, and without the meaning that some names have in scripts. */
const asLiteral = (json: string) => `JSON.parse(${JSON.stringify(json)})`;
