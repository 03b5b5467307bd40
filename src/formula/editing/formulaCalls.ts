/** How a formula reads a property; quotes and backslashes in its name are escaped, as in every text. */
export function propertyCall(name: string): string {
  return `prop("${name.replace(/["\\]/g, "\\$&")}")`;
}

export function emptyCall(name: string): string {
  return `${name}()`;
}
