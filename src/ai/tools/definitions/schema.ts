/* Pieces of JSON Schema, as models and apps read them. */

type Schema = Readonly<Record<string, unknown>>;

const described = (schema: Schema, description?: string): Schema =>
  description === undefined ? schema : { ...schema, description };

export const string = (description?: string): Schema => described({ type: "string" }, description);
export const number = (description?: string): Schema => described({ type: "number" }, description);
export const boolean = (description?: string): Schema => described({ type: "boolean" }, description);

export const oneOf = (values: readonly string[], description?: string): Schema =>
  described({ type: "string", enum: values }, description);

export const arrayOf = (items: Schema, description?: string): Schema =>
  described({ type: "array", items }, description);

export const object = (
  properties: Readonly<Record<string, Schema>>,
  required: readonly string[] = [],
  description?: string,
): Schema => described({ type: "object", properties, ...(required.length > 0 && { required }) }, description);
