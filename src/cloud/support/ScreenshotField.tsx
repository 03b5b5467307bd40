/*
 * Shows the picture with a box to include it, or a button to add one when there is none. The
 * picture and the choice belong to the parent: a picked file is turned into a picture by
 * screenshotFromFile and handed up through onChoose, and comes back as a prop.
 */
import { ImagePlus } from "lucide-react";
import { useRef } from "react";
import { Button } from "../../ui/Button.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { screenshotFromFile } from "./screenshots.ts";

/** The picture of a bug report: the one taken, or one that the person picks. */
export function ScreenshotField({
  picture,
  isIncluded,
  onInclude,
  onChoose,
  onFailure,
}: {
  picture: string | null;
  isIncluded: boolean;
  onInclude(isIncluded: boolean): void;
  onChoose(picture: string): void;
  onFailure(): void;
}) {
  // The file input is hidden, so the visible button opens the file picker by clicking it through
  // this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const readFile = (file: File | undefined) => {
    // No file, as when the list is empty, changes nothing. A file that cannot be turned into a
    // picture calls onFailure without any details.
    if (file) screenshotFromFile(file).then(onChoose, onFailure);
  };
  return (
    <fieldset className="support-screenshot">
      <legend className="field-label">Screenshot</legend>
      {picture ? (
        <>
          <img src={picture} alt="Screenshot to send" />
          <Checkbox
            checked={isIncluded}
            onChange={onInclude}
            label="Include this screenshot. It shows whatever was on screen, notes included."
          />
        </>
      ) : (
        <>
          <input
            ref={chooser}
            type="file"
            accept="image/*"
            aria-label="Add a screenshot"
            hidden
            onChange={(event) => readFile(event.target.files?.[0])}
          />
          <Button icon={ImagePlus} onClick={() => chooser.current?.click()}>
            Add a screenshot
          </Button>
        </>
      )}
    </fieldset>
  );
}
