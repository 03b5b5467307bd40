import { Bell, CloudOff, Copy, Lock, MessageSquare, Plus, Search, Star, Trash2 } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { readLanguage, switchLanguage } from "../../i18n/language.ts";
import { colorPalette } from "../../model/colors.ts";
import type { ParsedDateValue } from "../../model/dateValues.ts";
import { Avatar } from "../Avatar.tsx";
import { Banner } from "../Banner.tsx";
import { Button } from "../Button.tsx";
import { Logo, LogoMark } from "../brand/Logo.tsx";
import { DatePicker } from "../date/DatePicker.tsx";
import { DatePickerPopover } from "../date/DatePickerPopover.tsx";
import { ConfirmDialog } from "../dialog/ConfirmDialog.tsx";
import { Dialog } from "../dialog/Dialog.tsx";
import { Checkbox } from "../fields/Checkbox.tsx";
import { CardChoice, SegmentedChoice } from "../fields/Choice.tsx";
import { Select } from "../fields/Select.tsx";
import { Switch, SwitchRow } from "../fields/Switch.tsx";
import { TextArea, TextField } from "../fields/TextField.tsx";
import { IconButton } from "../IconButton.tsx";
import { FloatingMenu } from "../menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../menu/MenuItem.tsx";
import { Notice } from "../Notice.tsx";
import { Tag } from "../Tag.tsx";
import { Tooltips } from "../Tooltips.tsx";
import { applyTheme } from "../theme.ts";
import "./gallery.css";

function Part({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section className="gallery-part">
      <h2>{name}</h2>
      {children}
    </section>
  );
}

function Menus() {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  return (
    <Part name="Menu">
      <Button ref={anchor} aria-expanded={isOpen} onClick={() => setOpen(true)}>
        Page
      </Button>
      {isOpen && (
        <FloatingMenu anchorRef={anchor} label="Page" onClose={close}>
          <MenuItem icon={MessageSquare} label="Comments" shortcut="comments" onSelect={close} />
          <MenuItem icon={Star} label="Add to favorites" checked onSelect={close} />
          <MenuDivider />
          <MenuItem icon={Lock} label="Lock page" onSelect={close} />
          <MenuItem icon={Copy} label="Duplicate" shortcut="duplicate" onSelect={close} />
          <MenuDivider />
          <MenuItem icon={Trash2} label="Move to Trash" isDangerous onSelect={close} />
          <MenuCaption>214 words</MenuCaption>
        </FloatingMenu>
      )}
    </Part>
  );
}

function Dialogs() {
  const [open, setOpen] = useState<"form" | "confirm" | null>(null);
  const close = () => setOpen(null);
  return (
    <Part name="Dialogs">
      <div className="gallery-row">
        <Button onClick={() => setOpen("form")}>Open a dialog</Button>
        <Button variant="danger" onClick={() => setOpen("confirm")}>
          Delete
        </Button>
      </div>
      {open === "form" && (
        <Dialog
          title="New workspace"
          kicker="Ruvel"
          onClose={close}
          footer={
            <>
              <Button onClick={close}>Cancel</Button>
              <Button variant="primary" onClick={close}>
                Create workspace
              </Button>
            </>
          }
        >
          <TextField label="Workspace name" placeholder="Student life" />
          <CardChoice
            label="Start with"
            value="starter"
            onChange={() => {}}
            options={[
              {
                value: "starter",
                label: "Starter pages",
                hint: "A welcome page and a project tracker to build on",
              },
              { value: "empty", label: "Empty", hint: "Start with a blank workspace" },
            ]}
          />
        </Dialog>
      )}
      {open === "confirm" && (
        <ConfirmDialog
          title="Delete this page forever?"
          message="This cannot be undone."
          action="Delete forever"
          isDangerous
          onConfirm={close}
          onClose={close}
        />
      )}
    </Part>
  );
}

function Dates() {
  const [value, setValue] = useState<ParsedDateValue | null>({ start: "2027-01-12T09:30", remind: -60 });
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);
  return (
    <Part name="Dates">
      <div className="gallery-raised">
        <DatePicker value={value} onChange={setValue} onClose={() => {}} />
      </div>
      <Button ref={anchor} icon={Bell} onClick={() => setOpen(true)}>
        Pick a date
      </Button>
      {isOpen && anchor.current && (
        <DatePickerPopover
          anchor={anchor.current}
          value={value}
          onChange={setValue}
          onClose={() => setOpen(false)}
        />
      )}
    </Part>
  );
}

function Fields() {
  const [on, setOn] = useState(true);
  const [theme, setTheme] = useState<"system" | "light" | "dark">("light");
  return (
    <Part name="Fields">
      <TextField label="Email" type="email" defaultValue="name@example.com" />
      <TextField label="Password" type="password" defaultValue="12345" error="Use at least 8 characters." />
      <TextArea label="Message" hint="The more you tell, the faster we can help." />
      <Select
        label="Page font"
        value="default"
        onChange={() => {}}
        options={[
          { value: "default", label: "Default" },
          { value: "serif", label: "Serif" },
        ]}
      />
      <SegmentedChoice
        label="Theme"
        value={theme}
        onChange={(choice) => {
          setTheme(choice);
          applyTheme(choice, "light");
        }}
        options={[
          { value: "system", label: "System" },
          { value: "light", label: "Light" },
          { value: "dark", label: "Dark" },
        ]}
      />
      <div className="gallery-row">
        <Switch label="Show save status" on={on} onChange={setOn} />
        <Switch label="Show save status" on={!on} onChange={(next) => setOn(!next)} />
        <Checkbox label="Done" checked={on} onChange={setOn} />
      </div>
      <SwitchRow label="Include time" on={on} onChange={setOn} />
    </Part>
  );
}

/** Every shared part of the interface on one page, for development. */
export function Gallery() {
  return (
    <main className="gallery">
      <header className="gallery-row">
        <Logo />
        <LogoMark title="Ruvel" />
        <Button onClick={() => switchLanguage(readLanguage() === "ar" ? "en" : "ar")}>
          العربية / English
        </Button>
      </header>
      <div className="gallery-parts">
        <Part name="Buttons">
          <div className="gallery-row">
            <Button variant="primary">Create</Button>
            <Button>Cancel</Button>
            <Button variant="quiet" icon={Plus}>
              Add a view
            </Button>
            <Button variant="danger">Delete</Button>
            <Button variant="primary" busy>
              Sign in
            </Button>
          </div>
          <div className="gallery-row">
            <IconButton icon={Search} label="Search" shortcut="search" />
            <IconButton icon={Star} label="Favorite" aria-pressed />
            <Avatar id="u1" name="Omar Said" />
            <Avatar id="u2" name="Layla Karim" />
          </div>
        </Part>
        <Menus />
        <Dialogs />
        <Fields />
        <Dates />
        <Part name="Colours">
          <div className="gallery-row">
            {colorPalette.map(({ value, label }) => (
              <Tag key={value} color={value} hasDot>
                {label}
              </Tag>
            ))}
          </div>
          <Banner icon={CloudOff} actions={<Button>Try again</Button>}>
            You are offline. Changes are kept on this device.
          </Banner>
        </Part>
      </div>
      <Notice message="Moved to Trash" action={{ label: "Undo", run: () => {} }} />
      <Tooltips />
    </main>
  );
}
