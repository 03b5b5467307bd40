/*
 * Edits the exam date, the share to remember, the daily number of new cards and the learning step
 * of a space. There is no save button: each edit calls onChange at once with a function that
 * replaces one field and keeps the others.
 */
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { newPerDayOf, retentionOf, type StudySpaceData } from "../cards/spaceData.ts";

/**
 * Options are matched as strings, so a stored 0.9 selects "0.9", which is labelled "90% of cards".
 */
export const retentionChoices = [0.8, 0.85, 0.9, 0.95];

interface SpaceSettingsProps {
  data: StudySpaceData;
  onChange(change: (data: StudySpaceData) => StudySpaceData): void;
}

/**
 * Used for the field's max and again when reading, because typing can go past a max. "500" becomes
 * 200, "-3" becomes 0, "12.6" becomes 13, and text that is no number becomes 0.
 */
const mostNewCards = 200;

/** What was typed, within what a day can hold. */
const readNewCards = (text: string): number =>
  Math.min(mostNewCards, Math.max(0, Math.round(Number(text)) || 0));

/**
 * The old date is taken out first, so clearing the field removes the key instead of storing an
 * empty text.
 */
function withExam({ exam: _before, ...data }: StudySpaceData, exam: string): StudySpaceData {
  return exam ? { ...data, exam } : data;
}

/**
 * A missing `encode` counts as on; only a stored false unticks the box.
 */
export function SpaceSettings({ data, onChange }: SpaceSettingsProps) {
  const choices = retentionChoices.map((share) => ({
    value: `${share}`,
    label: `${Math.round(share * 100)}% of cards`,
  }));
  return (
    <div className="study-settings">
      <TextField
        type="date"
        label="Exam date"
        hint="Cards you review until then come back in time."
        value={data.exam ?? ""}
        onChange={({ target }) => onChange((now) => withExam(now, target.value))}
      />
      <Select
        label="Remember"
        hint="Higher means more reviews."
        value={`${retentionOf(data)}`}
        options={choices}
        onChange={(share) => onChange((now) => ({ ...now, retention: Number(share) }))}
      />
      <TextField
        type="number"
        min={0}
        max={mostNewCards}
        label="New cards a day"
        value={`${newPerDayOf(data)}`}
        onChange={({ target }) => onChange((now) => ({ ...now, newPerDay: readNewCards(target.value) }))}
      />
      <Checkbox
        label="Learn new cards before testing them (make a hook first)"
        checked={data.encode !== false}
        onChange={(encode) => onChange((now) => ({ ...now, encode }))}
      />
    </div>
  );
}
