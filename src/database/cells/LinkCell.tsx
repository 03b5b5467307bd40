import { Link, MapPin } from "lucide-react";
import { openLink } from "../../api/links.ts";
import type { ColumnType } from "../../model/records.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { plainCellText } from "../engine/cells/cellValues.ts";
import { TextCell, type TextCellProps } from "./TextCell.tsx";

interface LinkKind extends Pick<TextCellProps, "inputMode"> {
  placeholder: string;
  /** The address that a text in the cell stands for. */
  address(text: string): string;
}

const url: LinkKind = { inputMode: "url", placeholder: "https://", address: (text) => text };

const linkKinds: Partial<Record<ColumnType, LinkKind>> = {
  url,
  email: { inputMode: "email", placeholder: "name@example.com", address: (text) => `mailto:${text}` },
  phone: { inputMode: "tel", placeholder: "+1 555 0100", address: (text) => `tel:${text}` },
  place: {
    placeholder: "Add a place",
    address: (text) => `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(text)}`,
  },
};

export const isLinkType = (type: ColumnType): boolean => Object.hasOwn(linkKinds, type);

/** A text that leads somewhere: a web address, a mail address, a phone number or a place. */
export function LinkCell({ type, ...cell }: TextCellProps & { type: ColumnType }) {
  const { inputMode, placeholder, address } = linkKinds[type] ?? url;
  const text = plainCellText(cell.value);
  const isPlace = type === "place";
  return (
    <span className="cell-link">
      <TextCell
        {...cell}
        inputMode={inputMode}
        placeholder={placeholder}
        dir={isPlace ? "auto" : "ltr"}
        isWhole
      />
      {text !== "" && (
        <IconButton
          icon={isPlace ? MapPin : Link}
          size={14}
          label={isPlace ? "Open in maps" : `Open ${text}`}
          className="cell-open-link"
          data-navigates
          onClick={() => void openLink(address(text))}
        />
      )}
    </span>
  );
}
