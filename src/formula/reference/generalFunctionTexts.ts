/*
 * Describes the functions for conditions, comparison, basic checks and naming values. The entries
 * are plain data that formulaFunctionReference.ts places first, as the group "General", and whose
 * examples the reference test evaluates.
 */
import type { FunctionText } from "./functionText.ts";

/**
 * "Also written" points to spellings that parse as operators: "a and not b or c" reads as ((a &&
 * (!b)) || c). A bracket right after `not` makes it a call instead, so `not (a) == not(a)`
 * compares two calls. The length() example uses the dotted form, which parses as
 * length(prop("Name")) and still holds the "length(" that the test looks for. In the lets()
 * example, 12 for both properties makes net 144, tax 28.8 and the result 172.8.
 */
export const generalFunctionTexts: readonly FunctionText[] = [
  {
    signature: "if(condition, then, else)",
    description: "Returns the first value when the condition is true, otherwise the second.",
    example: 'if(prop("Done"), "✅", "⏳")',
  },
  {
    signature: "ifs(cond1, value1, cond2, value2, …, else)",
    description: "The value after the first condition that is true, otherwise the last one.",
    example: 'ifs(prop("Score") > 90, "A", prop("Score") > 75, "B", "C")',
  },
  {
    signature: "and(a, b, …)",
    description: "True when every value is true. Also written a and b.",
    example: 'and(prop("Done"), prop("Paid"))',
  },
  {
    signature: "or(a, b, …)",
    description: "True when at least one value is true. Also written a or b.",
    example: 'or(prop("Urgent"), prop("Late"))',
  },
  {
    signature: "not(value)",
    description: "True when the value is false or empty. Also written not a.",
    example: 'not(prop("Done"))',
  },
  {
    signature: "empty(value)",
    description: "True when there is no value; 0 and an unticked checkbox count as empty too.",
    example: 'if(empty(prop("Due")), "No date", "Planned")',
  },
  {
    signature: "length(text or list)",
    description: "Number of characters in text, or items in a list.",
    example: 'prop("Name").length()',
  },
  {
    signature: "format(value)",
    description: "The value as text.",
    example: 'format(prop("Price")) + " each"',
  },
  {
    signature: "equal(a, b)",
    description: "True when both values are the same. Also written a == b.",
    example: 'equal(prop("Status"), "Done")',
  },
  {
    signature: "unequal(a, b)",
    description: "True when the values differ. Also written a != b.",
    example: 'unequal(prop("Status"), "Done")',
  },
  {
    signature: "let(name, value, expression)",
    description: "Names a value so the expression can reuse it.",
    example: 'let(total, prop("Price") * prop("Qty"), total * 1.2)',
  },
  {
    signature: "lets(a, 1, b, 2, expression)",
    description: "Names several values, each of which can use the ones before it.",
    example: 'lets(net, prop("Price") * prop("Qty"), tax, net * 0.2, net + tax)',
  },
];
