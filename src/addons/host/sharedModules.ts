import * as react from "react";
import * as jsxRuntime from "react/jsx-runtime";
import * as reactDom from "react-dom";
import * as reactDomClient from "react-dom/client";
import { lazyCode } from "../../ui/lazyPart.tsx";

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

const house = lazyCode(() => import("./houseModules.ts").then((file) => file.houseModules));

/** The add-ons that come with Ruvel take more of it than its React. */
export async function shareHouse(): Promise<void> {
  const modules = await house.fetch();
  globalThis.__norviShared = Object.freeze({ ...globalThis.__norviShared, ...modules });
}
