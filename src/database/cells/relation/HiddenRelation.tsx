import { LockKeyhole } from "lucide-react";
import { Button } from "../../../ui/Button.tsx";
import { CellPicker } from "../picker/CellPicker.tsx";

interface HiddenRelationProps {
  /** The name of the property. */
  name: string;
  isEmpty: boolean;
  /** Asks for the notes password; absent when the related database is on a page of others. */
  onUnlock?(): void;
}

/** A relation whose rows the person may not see now. */
export function HiddenRelation({ name, isEmpty, onUnlock }: HiddenRelationProps) {
  const explain = (close: () => void) => (
    <div className="hidden-relation">
      {onUnlock ? (
        <p>This database is on a page locked with your notes password.</p>
      ) : (
        <p>This database is on a page that isn't shared with you.</p>
      )}
      {onUnlock && (
        <Button
          onClick={() => {
            close();
            onUnlock();
          }}
        >
          Unlock
        </Button>
      )}
    </div>
  );
  return (
    <CellPicker
      name={name}
      shown={
        !isEmpty && (
          <span className="cell-chip">
            <LockKeyhole size={13} />
            <span>{onUnlock ? "Locked" : "Not shared"}</span>
          </span>
        )
      }
      reading={explain}
    >
      {explain}
    </CellPicker>
  );
}
