import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { ToolDefinition } from "./tool.ts";

interface Schema {
  type?: string;
  items?: Schema;
}

const isGiven = (value: unknown) => value !== undefined && value !== null;

function holds(type: string | undefined, value: unknown): boolean {
  switch (type) {
    case "array":
      return Array.isArray(value);
    case "object":
      return isPlainObject(value);
    // Models write numbers as texts and texts as numbers; tools read both.
    case "string":
    case "number":
    case "boolean":
      return typeof value !== "object";
    default:
      return true;
  }
}

function wanted({ type, items }: Schema, isRequired: boolean): string {
  if (type !== "array") return type === "object" ? "an object" : `a ${type}`;
  return `${isRequired ? "a non-empty" : "an"} array${items?.type ? ` of ${items.type}s` : ""}`;
}

/** Why a tool cannot run with the arguments that came, for whoever sent them; null when it can. */
export function findArgumentFault(
  { name, parameters }: Pick<ToolDefinition, "name" | "parameters">,
  args: unknown,
): string | null {
  if (!isPlainObject(args)) return `The arguments of ${name} must be an object.`;
  for (const [key, property] of Object.entries(parameters.properties)) {
    const schema = property as Schema;
    const isRequired = parameters.required?.includes(key) === true;
    const value = Object.hasOwn(args, key) ? args[key] : undefined;
    if (isGiven(value) ? !holds(schema.type, value) : isRequired)
      return `Give ${key} as ${wanted(schema, isRequired)}.`;
  }
  return null;
}
