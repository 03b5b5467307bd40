/*
 * Puts the icon picker into a floating dialog: anchor, class, label and closing go to the menu,
 * and the properties that are left go to the picker unchanged.
 */
import { FloatingMenu, type FloatingMenuProps } from "../../ui/menu/FloatingMenu.tsx";
import { IconPicker, type IconPickerProps } from "./IconPicker.tsx";

type IconPickerMenuProps = IconPickerProps &
  Pick<FloatingMenuProps, "anchorRef" | "className" | "label" | "onClose">;

/** The icon picker in a menu at an element. */
export function IconPickerMenu({ anchorRef, className, label, onClose, ...picker }: IconPickerMenuProps) {
  return (
    <FloatingMenu role="dialog" anchorRef={anchorRef} className={className} label={label} onClose={onClose}>
      <IconPicker {...picker} />
    </FloatingMenu>
  );
}
