import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve } from "node:path";
import { type NodePath, parseSync, traverse, type types } from "@babel/core";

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
  /^(localize|alert|confirm|prompt|notify|withShortcutHint|useRequest|set(Error|Message|Information|Status)|show\w*(Notice|Error|Message|Toast))$/;

/** Functions whose second argument reaches people, after what is to be done or the kind of failure. */
const answeringFunctions = /^(run|ApiError)$/;

/** Code that is fetched by itself. */
export interface LatePart {
  file: string;
  /** The one room of texts that it waits for; absent when it waits for all. */
  texts: string | undefined;
}

/** What a source file says to people, and which others it brings along. */
export interface SourceFile {
  texts: string[];
  imports: string[];
  lateParts: LatePart[];
}

const root = resolve(import.meta.dirname, "..");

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

function calledName({ callee }: types.CallExpression | types.NewExpression): string {
  if (callee.type === "Identifier") return callee.name;
  return callee.type === "MemberExpression" && callee.property.type === "Identifier"
    ? callee.property.name
    : "";
}

/** What the options of a lazy part say of its texts. */
function wishOf(call: NodePath<types.CallExpression>): string | undefined {
  const [, given] = call.get("arguments");
  const variable = given?.isIdentifier() && call.scope.getBinding(given.node.name)?.path;
  const value = variable ? variable.get("init") : given;
  const options = !Array.isArray(value) && value?.isTSAsExpression() ? value.get("expression") : value;
  if (!options || Array.isArray(options) || !options.isObjectExpression()) return undefined;
  for (const option of options.node.properties) {
    if (option.type !== "ObjectProperty" || option.key.type !== "Identifier")
      throw new Error(`${calledName(call.node)} needs its options written out`);
    if (option.key.name === "texts") return textsOf(option.value)[0];
  }
  return undefined;
}

function readSourceFile(file: string): SourceFile {
  const tree = parseSync(readFileSync(file, "utf8"), {
    filename: file,
    configFile: false,
    babelrc: false,
    parserOpts: { plugins: ["typescript", ...(file.endsWith("x") ? (["jsx"] as const) : [])] },
  });
  if (!tree) throw new Error(`${file} could not be read`);
  const found: SourceFile = { texts: [], imports: [], lateParts: [] };
  const add = (path: NodePath, texts: string[]) => {
    if (texts.length > 0 && !isLeftAlone(path)) found.texts.push(...texts);
  };
  const pathOf = (source: string) => relative(root, join(dirname(file), source));
  const follow = (source: string | undefined, isTypeOnly: boolean) => {
    if (source?.startsWith(".") && !isTypeOnly) found.imports.push(pathOf(source));
  };
  traverse(tree, {
    ImportDeclaration({ node }) {
      const isTypeOnly =
        node.importKind === "type" ||
        (node.specifiers.length > 0 &&
          node.specifiers.every((one) => one.type === "ImportSpecifier" && one.importKind === "type"));
      follow(node.source.value, isTypeOnly);
    },
    ExportNamedDeclaration({ node }) {
      follow(node.source?.value, node.exportKind === "type");
    },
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
    NewExpression(path) {
      if (answeringFunctions.test(calledName(path.node))) add(path, textsOf(path.node.arguments[1]));
    },
    CallExpression(path) {
      const [first, second] = path.node.arguments;
      if (answeringFunctions.test(calledName(path.node))) add(path, textsOf(second));
      if (path.node.callee.type !== "Import") {
        if (textFunctions.test(calledName(path.node))) add(path, textsOf(first as types.Node));
        return;
      }
      const [source] = textsOf(first as types.Node);
      if (!source?.startsWith(".")) return;
      const lazy = path.findParent(
        (parent) => parent.isCallExpression() && /^lazy/.test(calledName(parent.node)),
      );
      if (lazy) {
        const texts = wishOf(lazy as NodePath<types.CallExpression>);
        found.lateParts.push({ file: pathOf(source), texts });
        // Whatever fetches code in another way has waited for texts itself.
      } else follow(source, false);
    },
  });
  return found;
}

/** Every source of the interface by its path from the project's folder. */
export function readInterface(): Map<string, SourceFile> {
  const sources = new Map<string, SourceFile>();
  for (const name of readdirSync(join(root, "src"), { recursive: true, encoding: "utf8" })) {
    if (!/\.tsx?$/.test(name) || /\.test\.|^i18n|gallery|testing\/|Fixture/.test(name)) continue;
    sources.set(join("src", name), readSourceFile(join(root, "src", name)));
  }
  return sources;
}

/** A file with everything that it brings along at once. */
export function closureOf(file: string, sources: ReadonlyMap<string, SourceFile>): Set<string> {
  const reached = new Set([file]);
  for (const path of reached) for (const other of sources.get(path)?.imports ?? []) reached.add(other);
  return reached;
}
