import { createContext } from "react";

/** How deep a list stands in others, counted from one: people who hear a page cannot see it. */
export const NestingLevelContext = createContext(1);
