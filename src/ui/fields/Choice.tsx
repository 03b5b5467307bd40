/*
 * Draws one choice out of several as native radio buttons, either as short segments or as cards.
 * Both forms pass their options to Options, which makes the inputs and leaves the visible content
 * to a draw function. The parent holds the value: a press calls onChange, and the mark moves once
 * the new value comes back.
 */
import { type ReactNode, useId } from "react";
import type { IconComponent } from "../Button.tsx";
import "./fields.css";

export interface ChoiceOption<Value extends string> {
  /**
   * Must differ within one list: it is the React key, and two equal ones would both count as
   * chosen.
   */
  value: Value;
  label: string;
  /**
   * Only CardChoice draws it; segments leave it out.
   */
  hint?: string;
  /**
   * In a segment the icon takes the place of the words, which then stay in the only-read-aloud
   * span.
   */
  icon?: IconComponent;
  /** Reads the same in every language. */
  isFixed?: boolean;
}

interface ChoiceProps<Value extends string> {
  /** The name of the group. */
  label: string;
  /**
   * When it matches no option, none is checked.
   */
  value: Value;
  options: readonly ChoiceOption<Value>[];
  onChange(value: Value): void;
}

function Options<Value extends string>({
  value,
  options,
  onChange,
  className,
  draw,
}: Omit<ChoiceProps<Value>, "label"> & { className: string; draw(option: ChoiceOption<Value>): ReactNode }) {
  // Inputs with one name exclude each other, so each list needs its own. The Tab handling in
  // focus.ts also tells groups apart by this name.
  const name = useId();
  return options.map((option) => (
    <label key={option.value} className={className} translate={option.isFixed ? "no" : undefined}>
      <input
        type="radio"
        className="only-read-aloud"
        name={name}
        value={option.value}
        checked={option.value === value}
        onChange={() => onChange(option.value)}
      />
      {draw(option)}
    </label>
  ));
}

/** A few short choices side by side. */
export function SegmentedChoice<Value extends string>({ label, ...rest }: ChoiceProps<Value>) {
  return (
    <div role="radiogroup" aria-label={label} className="segments">
      <Options
        {...rest}
        className="segment"
        draw={({ icon: Icon, label: words }) =>
          Icon ? (
            <>
              <Icon size={16} className="points-along" />
              <span className="only-read-aloud">{words}</span>
            </>
          ) : (
            words
          )
        }
      />
    </div>
  );
}

/** Choices that need a sentence each. */
export function CardChoice<Value extends string>({ label, ...rest }: ChoiceProps<Value>) {
  return (
    <fieldset className="choice-cards">
      <legend className="field-label">{label}</legend>
      <Options
        {...rest}
        className="choice-card"
        draw={({ icon: Icon, label: title, hint }) => (
          <>
            {Icon && <Icon size={18} />}
            <span className="choice-card-text">
              <span className="choice-card-title">{title}</span>
              {hint && <span className="field-hint">{hint}</span>}
            </span>
          </>
        )}
      />
    </fieldset>
  );
}
