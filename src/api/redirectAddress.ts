/** Schemes that run or show what stands in the address, or that no app waits behind. */
const noApp = /^(javascript|data|blob|vbscript|file|filesystem|about|view-source|ftp|wss?|mailto|tel|sms):$/;

export const isLoopback = ({ hostname }: URL): boolean =>
  hostname === "localhost" || hostname === "[::1]" || /^127(\.\d+){3}$/.test(hostname);

/**
 * Whether an app may have the browser sent to an address: a web page, a program that listens on this computer, or
 * an app with a scheme of its own.
 */
export function isRedirectAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const url = new URL(address);
  if (url.protocol === "http:") return isLoopback(url);
  return !noApp.test(url.protocol);
}
