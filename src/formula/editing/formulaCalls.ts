export { propertyCall } from "../../model/properties/renameInFormula.ts";

export function emptyCall(name: string): string {
  return `${name}()`;
}
