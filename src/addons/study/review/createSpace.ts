import { localize } from "../../../i18n/localize.ts";
import { newId } from "../../../model/ids.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { AddonBlock } from "../../../model/records.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { newSpaceData, type SpaceKind } from "../cards/spaceData.ts";
import { spaceKindOf } from "./spaceKinds.ts";

/** What search finds of the block of a space. */
export const spaceBlockText = "Study space";

/** Makes a page that is a study space, with its first note, and opens it. Titles are in the person's language. */
export function createSpace({ workspace }: Pick<AddonContext, "workspace">, name: string, kind: SpaceKind) {
  const { icon, label, firstNote } = spaceKindOf(kind);
  const block: AddonBlock = {
    id: newId("block"),
    type: "addon",
    addon: "study",
    kind: "space",
    schemaVersion: 1,
    data: newSpaceData(kind),
    text: spaceBlockText,
  };
  const parentId = workspace.createPage({ title: name.trim() || localize(label), icon, blocks: [block] });
  if (!parentId || !firstNote) return;
  workspace.createPage({ title: localize(firstNote), parentId, blocks: [createBlock()], open: false });
}
