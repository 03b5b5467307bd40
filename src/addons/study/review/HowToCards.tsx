/*
 * Lists the ways to write a card from a fixed table, which is help text only: changing it does not
 * change how notes are read.
 */
import "./create.css";

/**
 * The example is also the React key, so no two may be alike.
 */
const forms: readonly { example: string; meaning: string }[] = [
  { example: "Question :: Answer", meaning: "a card" },
  { example: "word ::: meaning", meaning: "a card both ways" },
  { example: "==highlight==", meaning: "hides that part, fill in the blank" },
  { example: "▸ A toggle that ends in ?", meaning: "its contents are the answer" },
];

/** The ways to write a card. */
export function HowToCards() {
  return (
    <dl className="study-how">
      {forms.map(({ example, meaning }) => (
        <div key={example}>
          <dt>{example}</dt>
          <dd>{meaning}</dd>
        </div>
      ))}
    </dl>
  );
}
