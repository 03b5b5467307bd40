import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { nextPlaceHeader } from "../../src/api/contract/limits.ts";
import { failureBody } from "./apiError.ts";

/**
 * Headers of every answer, streams and failures of the frame included. Other origins may ask, since the
 * desktop and phone programs have one of their own; no browser adds the sign-in token by itself.
 */
export function setCommonHeaders(incoming: IncomingMessage, outgoing: ServerResponse): void {
  outgoing.setHeader("Access-Control-Allow-Origin", "*");
  outgoing.setHeader("Access-Control-Expose-Headers", `Retry-After, WWW-Authenticate, ${nextPlaceHeader}`);
  outgoing.setHeader("X-Content-Type-Options", "nosniff");
  if (incoming.url?.startsWith("/api/")) outgoing.setHeader("Cache-Control", "no-store");
}

/** Answers what a browser asks before a request to another origin. */
export function answerPreflight(outgoing: ServerResponse): void {
  outgoing.writeHead(204, {
    "Access-Control-Allow-Methods": "GET, POST, PUT, PATCH, DELETE",
    "Access-Control-Allow-Headers":
      "Authorization, Content-Type, Content-Encoding, MCP-Protocol-Version, MCP-Session-Id",
    "Access-Control-Max-Age": "86400",
  });
  outgoing.end();
}

/** Answers what is no request at all, or one that never came to its end. */
export function answerUnreadable(socket: Duplex): void {
  if (!socket.writable) return;
  const body = JSON.stringify(failureBody("bad_request"));
  const head = [
    "HTTP/1.1 400 Bad Request",
    "Content-Type: application/json",
    `Content-Length: ${Buffer.byteLength(body)}`,
    "Connection: close",
  ];
  socket.end(`${head.join("\r\n")}\r\n\r\n${body}`);
}
