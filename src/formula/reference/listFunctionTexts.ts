/*
 * Supplies the help entries for the group "List". Their examples either write a list out, as
 * find() does, or read "Tags" or "Assignees", the two properties that the reference test fills
 * with "Urgent" and "Art". Any other property name would give a date or the text "12" there, so a
 * new list property has to be added to the test's `lists` as well.
 */
import type { FunctionText } from "./functionText.ts";

/**
 * Conditions, keys and expressions that use `current` are worked out for one item at a time:
 * find([1, 5, 9], current > 3) gives 5, and map([1, 2, 3], current * 10) gives 10, 20 and 30.
 * Sorting the test's tags by length(current) puts "Art" with 3 before "Urgent" with 6. The
 * findIndex() example gives 0 there, which is a hit at the first position; a miss is -1.
 */
export const listFunctionTexts: readonly FunctionText[] = [
  {
    signature: "at(list, index)",
    description: "The item at a position, counted from 0, or from the end when it is negative.",
    example: 'at(prop("Tags"), 0)',
  },
  {
    signature: "first(list)",
    description: "The first item of a list.",
    example: 'first(prop("Assignees"))',
  },
  {
    signature: "last(list)",
    description: "The last item of a list.",
    example: 'last(prop("Assignees"))',
  },
  {
    signature: "slice(list, start, end?)",
    description: "The items from one position up to another.",
    example: 'slice(prop("Tags"), 0, 3)',
  },
  {
    signature: "sort(list, key?)",
    description: "The list in order, or in the order of what the key gives for each item.",
    example: 'sort(prop("Tags"), length(current))',
  },
  {
    signature: "reverse(list)",
    description: "The list from its end to its start.",
    example: 'reverse(sort(prop("Tags")))',
  },
  {
    signature: "unique(list)",
    description: "The list without repeated items.",
    example: 'unique(prop("Tags"))',
  },
  {
    signature: "includes(list, value)",
    description: "True when the list holds the value.",
    example: 'includes(prop("Tags"), "Urgent")',
  },
  {
    signature: "find(list, condition)",
    description: "First item where the condition (using current) is true.",
    example: "find([1, 5, 9], current > 3)",
  },
  {
    signature: "findIndex(list, condition)",
    description: "Position of the first item where the condition is true, or -1.",
    example: 'findIndex(prop("Tags"), current == "Urgent")',
  },
  {
    signature: "filter(list, condition)",
    description: "The items for which the condition (using current) is true.",
    example: 'filter(prop("Tags"), current != "Old")',
  },
  {
    signature: "some(list, condition)",
    description: "True when the condition is true for at least one item.",
    example: 'some(prop("Tags"), contains(current, "art"))',
  },
  {
    signature: "every(list, condition)",
    description: "True when the condition is true for every item.",
    example: "every([2, 4, 6], current % 2 == 0)",
  },
  {
    signature: "map(list, expression)",
    description: "Transforms each item; use current and index.",
    example: "map([1, 2, 3], current * 10)",
  },
  {
    signature: "flat(list)",
    description: "Puts the items of inner lists into one list.",
    example: "flat([[1, 2], [3]])",
  },
  {
    signature: "count(list)",
    description: "Number of items in a list.",
    example: 'count(prop("Tags"))',
  },
];
