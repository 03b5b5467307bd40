import type { Server } from "node:http";
import type { Socket } from "node:net";

/**
 * Keeps track of connections on which nobody waits for an answer; answers how to close them. Browsers also open
 * some ahead of time, which Node.js does not count as idle: a server that ends would wait for them.
 */
export function watchIdleConnections(http: Server): () => void {
  const idle = new Set<Socket>();
  http.on("connection", (socket) => {
    idle.add(socket);
    socket.once("close", () => idle.delete(socket));
  });
  http.on("request", ({ socket }, outgoing) => {
    idle.delete(socket);
    outgoing.once("close", () => {
      if (!socket.destroyed) idle.add(socket);
    });
  });
  return () => {
    for (const socket of idle) socket.destroy();
  };
}
