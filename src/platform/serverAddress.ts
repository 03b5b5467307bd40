const withoutEndSlash = (address: string) => address.trim().replace(/\/+$/, "");

/** The server that this build was made for; empty in builds served by the server itself. */
const builtInAddress = withoutEndSlash(import.meta.env?.VITE_RUVEL_SERVER ?? "");

export const serverAddressKey = "norvi-server-url";

/** The server's address without a closing "/"; empty stands for the page's own origin. */
export function serverBaseUrl(): string {
  if (builtInAddress) return builtInAddress;
  try {
    return withoutEndSlash(localStorage.getItem(serverAddressKey) ?? "");
  } catch {
    return "";
  }
}

/** Keeps the address of a server that the person chose; an empty one forgets it. */
export function setServerBaseUrl(address: string): void {
  const trimmed = withoutEndSlash(address);
  try {
    if (trimmed) localStorage.setItem(serverAddressKey, trimmed);
    else localStorage.removeItem(serverAddressKey);
  } catch {
    // Without storage the address holds until the next start only where the build names a server.
  }
}

/** The page's own origin when a web server delivered it, else empty. */
export function webOrigin(): string {
  const { protocol, origin } = window.location;
  const servedByShell = window.norvi?.localOrigin === true;
  return (protocol === "http:" || protocol === "https:") && !servedByShell ? origin : "";
}

/** Whether there is a server to talk to: accounts exist only then. */
export function hasServer(): boolean {
  return serverBaseUrl() !== "" || webOrigin() !== "";
}
