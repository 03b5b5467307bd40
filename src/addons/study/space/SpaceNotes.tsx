/*
 * Lists the notes of a study space, each as a button that opens it, under an icon for the kind of
 * space. Where editing is allowed a new note can be added as a child of the space's page, and
 * where the context also offers an agent, each note gets a button that asks for cards. No cards
 * are made here: the component opens the note and hands over a prompt.
 */
import { BookOpen, Gem, GraduationCap, Sparkles, Target } from "lucide-react";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Page } from "../../../model/records.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { Button, type IconComponent } from "../../../ui/Button.tsx";
import type { AddonContext } from "../../api/addonApi.ts";
import type { SpaceKind } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";
import { makeCardsPrompt } from "./makeCardsPrompt.ts";

const kindIcons: Readonly<Record<SpaceKind, IconComponent>> = {
  course: GraduationCap,
  book: BookOpen,
  skill: Target,
  collection: Gem,
};

interface SpaceNotesProps {
  context: AddonContext;
  space: StudySpaceRef;
  notes: readonly Page[];
  readOnly: boolean;
}

export function SpaceNotes({ context, space, notes, readOnly }: SpaceNotesProps) {
  // Should a stored kind have no entry in the map, Icon would be undefined and React would throw
  // on drawing it; the fallback prevents that.
  const Icon = kindIcons[space.data.kind] ?? GraduationCap;
  // askAgent is optional in the context, and the cards are written into the note, so a read-only
  // space does not offer it either.
  const canAsk = !readOnly && context.askAgent !== undefined;
  // Opens the note first and asks second; the prompt names the note by title and id, so it does
  // not depend on what is open.
  const makeCards = (note: Page) => {
    context.navigate(note.id);
    context.askAgent?.(makeCardsPrompt(note));
  };
  return (
    <section>
      <h3>
        <Icon size={17} />
        Notes
        {!readOnly && (
          <Button
            variant="quiet"
            onClick={() => context.workspace.createPage({ parentId: space.pageId, blocks: [createBlock()] })}
          >
            + Add note
          </Button>
        )}
      </h3>
      <ul>
        {notes.map((note) => (
          <li key={note.id}>
            <button
              type="button"
              className="study-note"
              data-navigates
              onClick={() => context.navigate(note.id)}
            >
              <PageIcon icon={note.icon || "📄"} size={16} />
              <span dir="auto" data-empty-title={note.title ? undefined : ""}>
                {note.title || "Untitled"}
              </span>
            </button>
            {canAsk && (
              <Button
                variant="quiet"
                icon={Sparkles}
                data-tip="Ask the Ruvel agent to write cards from this note"
                onClick={() => makeCards(note)}
              >
                Make cards
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}
