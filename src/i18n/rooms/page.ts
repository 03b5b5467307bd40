import { editorKindTexts } from "../arabic/editorKinds.ts";
import { pagePartTexts } from "../arabic/pageParts.ts";

export const tables = [editorKindTexts, pagePartTexts];
