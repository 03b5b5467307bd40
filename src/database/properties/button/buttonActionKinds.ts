import {
  Bell,
  BetweenHorizontalStart,
  Braces,
  CircleQuestionMark,
  ExternalLink,
  FilePlus,
  ListChecks,
  PencilLine,
} from "lucide-react";
import type { ButtonAction } from "../../../model/records.ts";

/** What a button can do, in the order of its menu. */
export const buttonActionKinds: readonly { kind: ButtonAction["kind"]; label: string; icon: typeof Bell }[] =
  [
    { kind: "insert", label: "Insert blocks", icon: BetweenHorizontalStart },
    { kind: "addPage", label: "Add page to…", icon: FilePlus },
    { kind: "editRow", label: "Edit this page", icon: PencilLine },
    { kind: "editPages", label: "Edit pages in…", icon: ListChecks },
    { kind: "notify", label: "Send notification to…", icon: Bell },
    { kind: "confirm", label: "Show confirmation", icon: CircleQuestionMark },
    { kind: "open", label: "Open page, form, or URL", icon: ExternalLink },
    { kind: "variables", label: "Define variables", icon: Braces },
  ];
