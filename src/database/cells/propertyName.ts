import { localize } from "../../i18n/localize.ts";
import type { Column } from "../../model/records.ts";

/** What a property is called for people who cannot see it. */
export const propertyName = ({ name }: Column): string => name || localize("Untitled");
