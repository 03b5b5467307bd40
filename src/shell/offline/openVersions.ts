/*
 * Every tab names the version of the interface that it runs by a lock that it holds as long as it is open. The name
 * is the address of its first script.
 */

const prefix = "norvi-interface:";

export function showVersion(script: string): void {
  void navigator.locks.request(prefix + script, { mode: "shared" }, () => new Promise(() => {}));
}

/** The versions that are open in this browser. */
export async function openVersions(): Promise<string[]> {
  const { held = [] } = await navigator.locks.query();
  return held.flatMap(({ name = "" }) => (name.startsWith(prefix) ? name.slice(prefix.length) : []));
}
