import * as react from "react";
import * as jsxRuntime from "react/jsx-runtime";
import * as reactDom from "react-dom";
import * as reactDomClient from "react-dom/client";

declare global {
  var __norviShared: Readonly<Record<string, unknown>> | undefined;
}

/** Add-ons draw within the interface, so they take its React, under the names by which they import it. */
export function shareModules(): void {
  globalThis.__norviShared ??= Object.freeze({
    react,
    "react-dom": reactDom,
    "react-dom/client": reactDomClient,
    "react/jsx-runtime": jsxRuntime,
  });
}
