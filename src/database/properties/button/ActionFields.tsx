import { X } from "lucide-react";
import type { ReactNode } from "react";
import { buttonSettableTypes } from "../../../model/kinds/propertyKinds.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { currentUserId, getPeople } from "../../../model/people.ts";
import type { ButtonAction, DatabaseBlock } from "../../../model/records.ts";
import { useDatabaseIndex } from "../../../seams/workspaceContexts.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { ActionValueField } from "./ActionValueField.tsx";

interface ActionFieldsProps<Action extends ButtonAction = ButtonAction> {
  action: Action;
  pages?: PageMap;
  rowDatabase?: DatabaseBlock;
  renderTemplate?(): ReactNode;
  onChange(action: ButtonAction): void;
}

type FieldsOf<Kind extends ButtonAction["kind"]> = ActionFieldsProps<Extract<ButtonAction, { kind: Kind }>>;

/** What one step of a button needs to know. */
export function ActionFields({ action, ...rest }: ActionFieldsProps): ReactNode {
  switch (action.kind) {
    case "insert":
      return rest.renderTemplate?.();
    case "addPage":
      return <AddPageFields {...rest} action={action} />;
    case "editRow":
      return (
        <ValueFields
          database={rest.rowDatabase}
          {...action}
          onChange={(fields) => rest.onChange({ ...action, ...fields })}
        />
      );
    case "editPages":
      return <EditPagesFields {...rest} action={action} />;
    case "notify":
      return <NotifyFields {...rest} action={action} />;
    case "confirm":
      return (
        <TextField
          label="Message"
          value={action.message}
          onChange={({ target }) => rest.onChange({ ...action, message: target.value })}
        />
      );
    case "open":
      return <OpenFields {...rest} action={action} />;
    case "variables":
      return <VariableFields {...rest} action={action} />;
  }
}

function DatabaseSelect({
  value,
  noneLabel,
  onChange,
}: {
  value: string;
  /** What no database means. */
  noneLabel: string;
  onChange(databaseId: string): void;
}) {
  const databases = useDatabaseIndex();
  const isGone = value !== "" && !databases.has(value);
  return (
    <Select
      aria-label="Database"
      value={value}
      options={[
        { value: "", label: noneLabel },
        ...(isGone ? [{ value, label: "Deleted database" }] : []),
        ...Array.from(databases.values(), ({ block, pageTitle }) => ({
          value: block.id,
          label: `${block.title || "Untitled database"} · ${pageTitle}`,
          isOwnText: true,
        })),
      ]}
      onChange={onChange}
    />
  );
}

/** A property to set, and the value that it gets. */
function ValueFields({
  database,
  columnId,
  value,
  onChange,
}: {
  database: DatabaseBlock | undefined;
  columnId: string;
  value: string;
  onChange(fields: { columnId?: string; value?: string }): void;
}) {
  const properties = database?.columns.filter(({ type }) => buttonSettableTypes.includes(type)) ?? [];
  const property = properties.find(({ id }) => id === columnId);
  return (
    <>
      <Select
        aria-label="Property"
        value={columnId}
        options={[
          { value: "", label: "Choose a property" },
          ...properties.map(({ id, name }) => ({
            value: id,
            label: name || "Untitled",
            isOwnText: name !== "",
          })),
        ]}
        onChange={(next) => onChange({ columnId: next })}
      />
      {property && (
        <ActionValueField
          key={property.id}
          column={property}
          value={value}
          onChange={(next) => onChange({ value: next })}
        />
      )}
    </>
  );
}

function AddPageFields({ action, rowDatabase, onChange }: FieldsOf<"addPage">) {
  return (
    <>
      <DatabaseSelect
        value={action.databaseId}
        noneLabel={rowDatabase ? "Choose a database" : "A subpage of this page"}
        onChange={(databaseId) => onChange({ ...action, databaseId })}
      />
      <TextField
        label="Title"
        value={action.title}
        onChange={({ target }) => onChange({ ...action, title: target.value })}
      />
    </>
  );
}

function EditPagesFields({ action, onChange }: FieldsOf<"editPages">) {
  const database = useDatabaseIndex().get(action.databaseId)?.block;
  return (
    <>
      <DatabaseSelect
        value={action.databaseId}
        noneLabel="Choose a database"
        onChange={(databaseId) => onChange({ ...action, databaseId, columnId: "" })}
      />
      {database && (
        <ValueFields
          database={database}
          {...action}
          onChange={(fields) => onChange({ ...action, ...fields })}
        />
      )}
    </>
  );
}

function NotifyFields({ action, onChange }: FieldsOf<"notify">) {
  const { userIds } = action;
  const others = getPeople().filter(({ id }) => id !== currentUserId());
  if (others.length === 0) {
    return (
      <p className="field-hint">Notifications go to teammates. Use this button in a Connected workspace.</p>
    );
  }
  return (
    // People's names are nothing to translate.
    <div translate="no">
      {others.map(({ id, name }) => (
        <Checkbox
          key={id}
          label={name}
          checked={userIds.includes(id)}
          onChange={(isOn) =>
            onChange({
              ...action,
              userIds: isOn ? [...userIds, id] : userIds.filter((other) => other !== id),
            })
          }
        />
      ))}
    </div>
  );
}

function OpenFields({ action, pages, onChange }: FieldsOf<"open">) {
  const listed = Object.values(pages ?? {}).filter(({ template }) => !template);
  // A page that was deleted leaves the URL.
  const pageId = listed.some(({ id }) => id === action.pageId) ? action.pageId : "";
  return (
    <>
      {listed.length > 0 && (
        <Select
          aria-label="Page"
          value={pageId}
          options={[
            { value: "", label: "A URL" },
            ...listed.map(({ id, title }) => ({
              value: id,
              label: title || "Untitled",
              isOwnText: title !== "",
            })),
          ]}
          onChange={(chosen) => onChange({ ...action, pageId: chosen })}
        />
      )}
      {!pageId && (
        <TextField
          aria-label="URL"
          dir="ltr"
          placeholder="https://…"
          value={action.url}
          onChange={({ target }) => onChange({ ...action, url: target.value })}
        />
      )}
    </>
  );
}

function VariableFields({ action, onChange }: FieldsOf<"variables">) {
  const { variables } = action;
  const write = (next: typeof variables) => onChange({ ...action, variables: next });
  return (
    <>
      {variables.map((variable, index) => {
        const set = (fields: Partial<typeof variable>) =>
          write(variables.with(index, { ...variable, ...fields }));
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: variables are told apart by their place alone
          <div key={index} className="button-variable">
            <TextField
              aria-label="Name"
              placeholder="Name"
              value={variable.name}
              onChange={({ target }) => set({ name: target.value })}
            />
            <TextField
              aria-label="Value"
              placeholder="Value"
              value={variable.value}
              onChange={({ target }) => set({ value: target.value })}
            />
            <IconButton
              icon={X}
              size={14}
              label="Remove variable"
              onClick={() => write(variables.toSpliced(index, 1))}
            />
          </div>
        );
      })}
      <button
        type="button"
        className="link-button"
        onClick={() => write([...variables, { name: "", value: "" }])}
      >
        + Add variable
      </button>
      <p className="field-hint">{"Use them in later steps as {name}."}</p>
    </>
  );
}
