// Lists the interface texts of the sources that have no Arabic wording: `npm run texts`.
import { readdirSync, readFileSync } from "node:fs";
import { join, relative, resolve } from "node:path";
import { type NodePath, parseSync, traverse, type types } from "@babel/core";
import { arabicDictionary } from "../src/i18n/arabicDictionary.ts";
import { compileDictionary } from "../src/i18n/translation.ts";

/** Attributes, properties and parameters by which components receive texts for people. */
const textNames = new Set([
  "title",
  "subtitle",
  "saveLabel",
  "placeholder",
  "aria-label",
  "alt",
  "data-placeholder",
  "data-tip",
  "label",
  "hint",
  "description",
  "caption",
  "heading",
  "message",
  "text",
  "action",
  "summary",
  "group",
]);
/** Functions whose first argument reaches people. */
const textFunctions =
  /^(localize|alert|confirm|prompt|notify|withShortcutHint|useRequest|set(Error|Message|Information)|show\w*(Notice|Error|Message))$/;

const root = resolve(import.meta.dirname, "..");
const lookup = compileDictionary(arabicDictionary);

/** The texts that an expression can come to; parts filled in at run time stand as a number. */
function textsOf(node: types.Node | null | undefined): string[] {
  switch (node?.type) {
    case "StringLiteral":
      return [node.value];
    case "TemplateLiteral":
      return [node.quasis.map((part) => part.value.cooked).join("7")];
    case "ConditionalExpression":
      return [...textsOf(node.consequent), ...textsOf(node.alternate)];
    case "LogicalExpression":
      return [...textsOf(node.left), ...textsOf(node.right)];
    case "JSXExpressionContainer":
      return textsOf(node.expression);
    default:
      return [];
  }
}

/** Whether an element says that its content is not to be translated. */
function isLeftAlone(path: NodePath): boolean {
  return (
    path.findParent((parent) => {
      if (!parent.isJSXElement()) return false;
      return parent.node.openingElement.attributes.some(
        (attribute) =>
          attribute.type === "JSXAttribute" &&
          attribute.name.name === "translate" &&
          textsOf(attribute.value).includes("no"),
      );
    }) !== null
  );
}

function textsIn(file: string): string[] {
  const tree = parseSync(readFileSync(file, "utf8"), {
    filename: file,
    configFile: false,
    babelrc: false,
    parserOpts: { plugins: ["typescript", ...(file.endsWith("x") ? (["jsx"] as const) : [])] },
  });
  if (!tree) throw new Error(`${file} could not be read`);
  const found: string[] = [];
  const add = (path: NodePath, texts: string[]) => {
    if (texts.length > 0 && !isLeftAlone(path)) found.push(...texts);
  };
  traverse(tree, {
    JSXText(path) {
      // JSX joins the lines of a text with single spaces.
      add(path, [path.node.value.trim().replace(/\s*\n\s*/g, " ")]);
    },
    JSXExpressionContainer(path) {
      if (path.parentPath.isJSXElement() || path.parentPath.isJSXFragment()) add(path, textsOf(path.node));
    },
    JSXAttribute(path) {
      if (textNames.has(String(path.node.name.name))) add(path, textsOf(path.node.value));
    },
    ObjectProperty(path) {
      const { key, value } = path.node;
      const name = key.type === "Identifier" ? key.name : key.type === "StringLiteral" ? key.value : "";
      if (textNames.has(name)) add(path, textsOf(value));
    },
    CallExpression(path) {
      const { callee } = path.node;
      const name =
        callee.type === "Identifier"
          ? callee.name
          : callee.type === "MemberExpression" && callee.property.type === "Identifier"
            ? callee.property.name
            : "";
      if (textFunctions.test(name)) add(path, path.node.arguments.slice(0, 1).flatMap(textsOf));
    },
  });
  return found;
}

const missing = new Map<string, string>();
for (const name of readdirSync(join(root, "src"), { recursive: true, encoding: "utf8" })) {
  if (!/\.tsx?$/.test(name) || /\.test\.|^i18n|gallery/.test(name)) continue;
  const file = join(root, "src", name);
  for (const text of textsIn(file)) {
    if (/[A-Za-z]{2}/.test(text) && lookup(text) === undefined) missing.set(text, relative(root, file));
  }
}
for (const [text, file] of missing) console.log(`${file}: ${text}`);
if (missing.size > 0) {
  console.error(`${missing.size} interface texts have no Arabic wording. Add them to src/i18n/arabic/.`);
  process.exit(1);
}
