/*
 * Runs an app with a smart form in an element of its own and adapts the form through commands on
 * one stack. open has to come first, since it sets the model, the container and the seen form that
 * the other methods work with. adapt turns a step into a command, executes it and lets time pass.
 * save has to come before close, which empties the stack; after close, open can start the app
 * again with the same stack and host. added and hidden outlive such restarts, so a caller can
 * judge later what the form should still have.
 */
import "vek/ui/fl/library";
import type Group from "vek/ui/comp/smartform/Group";
import type SmartForm from "vek/ui/comp/smartform/SmartForm";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import ElementUtil from "vek/ui/dt/ElementUtil";
import startChanges from "vek/ui/fl/startChanges";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ChangeKeeper from "vek/ui/rta/authoring/ChangeKeeper";
import type BaseCommand from "vek/ui/rta/command/BaseCommand";
import CommandFactory from "vek/ui/rta/command/CommandFactory";
import moveRow from "vek/ui/rta/command/moveRow";
import Stack from "vek/ui/rta/command/Stack";
import AddElementsDialog from "vek/ui/rta/ui/AddElementsDialog";
import clock from "../clock";
import user from "../user";
import type { Adaptation, Start } from "./keyUserSteps";
import type Release from "./Release";
import type { Field } from "./Release";
import SeenForm from "./SeenForm";

/** Long enough for a dialog, and for the service. */
export const MOMENT = 1000;
/**
 * SeenForm.findFault gets this from KeyUserWalk and accepts any name that contains it, so every
 * name given in adapt has to contain it too.
 */
export const OWN_NAME = "Own name";
const MOST_GROUPED_FIELDS = 3;

const App = UIComponent.extend("walk.versions.Component", {
  metadata: { manifest: { "vek.app": { id: "walk.versions", type: "application", title: "Orders" } } },
  createContent(this: UIComponent) {
    const { model, view, async } = this.getComponentData() as { model: ODataModel; view: string; async: boolean };
    this.setModel(model);
    const content = vek.ui.view({ type: "XML", id: this.createId("view"), viewContent: view, async });
    // The fields in the view have relative paths such as {City}, which this order resolves.
    return content.bindElement("/Orders('1')");
  },
}) as unknown as new (
  settings: object,
) => UIComponent;

/** Somebody who adapts the form of an app that runs in a page of its own. */
export default class KeyUser {
  /** What the app didn't have in its form then. */
  readonly added = new Set<Field>();
  /**
   * Undo takes nothing out again: the set tells what was ever hidden, not what is hidden now.
   */
  readonly hidden = new Set<Field>();
  seen!: SeenForm;
  model!: ODataModel;
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly stack = new Stack();
  private container!: ComponentContainer;
  /**
   * Goes on across restarts, so no two names that a key user gives are equal.
   */
  private count = 0;

  constructor(
    private readonly release: Release,
    private readonly tell: (text: string) => void,
  ) {}

  /**
   * "ahead" reads the changes before the component exists, "async" has the view made
   * asynchronously, and any other start does neither. The form is looked up only after the clock
   * has passed, when the view has had time to appear.
   */
  async open(root: string, start: Start): Promise<void> {
    this.model = new ODataModel(root, { defaultBindingMode: "TwoWay" });
    if (start === "ahead") await startChanges.readAhead("walk.versions.Component");
    const componentData = { model: this.model, view: this.release.view, async: start === "async" };
    this.container = new ComponentContainer({ component: new App({ componentData }) }).placeAt(this.host);
    await clock.pass(MOMENT);
    const view = this.container.getComponentInstance()?.getRootControl() as View;
    this.seen = new SeenForm(view.byId("form") as SmartForm, this.release);
  }

  /**
   * A step that can't be carried out returns before it tells anything, and no time passes for it.
   * Unlike rows, step.group isn't wrapped, so it has to be the index of a group.
   */
  async adapt(step: Adaptation): Promise<void> {
    const { stack, seen, tell } = this;
    const { form, groups, rows } = seen;
    // Any number will do: with 4 rows, 6 means the one at index 2. Without rows the remainder is
    // NaN and row stays undefined.
    const row = "row" in step ? rows[step.row % rows.length] : undefined;
    switch (step.do) {
      case "hide":
        if (!row) return;
        tell(`${seen.fieldsOf(row)} is hidden`);
        // Noted before the command runs, because fieldsOf finds only rendered fields, and a hidden
        // row may have none.
        for (const field of seen.fieldsOf(row)) this.hidden.add(field);
        this.execute(CommandFactory.getCommandFor(row, "Hide"));
        break;
      case "remove":
        // A removed group remains among the groups but is invisible. Its fields don't go into
        // hidden; KeyUserWalk looks for invisible groups instead.
        if (!groups[step.group].getVisible()) return;
        tell(`group ${step.group} is removed`);
        this.execute(CommandFactory.getCommandFor(groups[step.group], "Hide"));
        break;
      case "ungroup":
        // getFields also counts fields that aren't rendered, unlike seen.fieldsOf.
        if (!row || row.getFields().length < 2) return;
        tell(`${seen.fieldsOf(row)} is ungrouped`);
        this.execute(CommandFactory.getCommandFor(row, "Ungroup", { smartForm: form }));
        break;
      case "group": {
        const other = rows[step.other % rows.length];
        // Rows of 2 and 1 fields may be grouped, two rows of 2 may not. Different numbers can mean
        // the same row: with 4 rows, 1 and 5 do.
        if (!row || row === other || [row, other].flatMap((one) => one.getFields()).length > MOST_GROUPED_FIELDS)
          return;
        tell(`${seen.fieldsOf(row)} is grouped with ${seen.fieldsOf(other)}`);
        // The command is made for the group that holds row, even if the other row is in a
        // different one.
        const group = row.getParent() as Group;
        const settings = {
          source: row,
          index: group.indexOfGroupElement(row),
          groupFields: [row, other],
          smartForm: form,
        };
        this.execute(CommandFactory.getCommandFor(group, "Group", settings));
        break;
      }
      case "move": {
        if (!row || !groups[step.group].getVisible()) return;
        tell(`${seen.fieldsOf(row)} becomes the first of group ${step.group}`);
        const group = groups[step.group];
        this.execute(moveRow(row, group, 0, await metadataOf(group)));
        break;
      }
      case "name": {
        if (!row) return;
        const newValue = `${OWN_NAME} ${++this.count}`;
        tell(`${seen.fieldsOf(row)} is named "${newValue}"`);
        this.execute(
          CommandFactory.getCommandFor(row, "Rename", { renamedElement: row, newValue }, await metadataOf(row)),
        );
        break;
      }
      case "add":
        if (row) await this.add(step.entry, row);
        break;
      case "undo":
      case "redo":
        // With nothing to undo or redo, the step leaves no trace in the story.
        if (!stack[step.do === "undo" ? "canUndo" : "canRedo"]()) return;
        tell(step.do);
        stack[step.do]();
        break;
      case "publish":
        tell("all is published");
        // Both are started before either is awaited, so time passes while the changes are on their
        // way.
        await Promise.all([new ChangeKeeper(form).transport(stack), clock.pass(MOMENT)]);
        // Somebody else's changes may have left no place for some of these.
        for (const button of document.querySelectorAll("[role=alertdialog] button")) user.click(button);
        break;
    }
    await clock.pass(MOMENT);
  }

  /** As when the adaptation ends. */
  async save(): Promise<void> {
    // Takes what is on the stack, so it has to run before close removes the commands.
    await Promise.all([new ChangeKeeper(this.seen.form).save(this.stack), clock.pass(MOMENT)]);
  }

  /** Deletes all stored changes; the app's next start shows it. */
  async restore(): Promise<void> {
    await Promise.all([new ChangeKeeper(this.seen.form).discard(), clock.pass(MOMENT)]);
  }

  /**
   * Without a command the form stays as it is, though the step has already been told.
   */
  private execute(command: BaseCommand | undefined): void {
    if (command) this.stack.pushAndExecute(command);
  }

  /**
   * Chooses one entry of the dialog's list, wrapped like the rows in adapt. With an empty list
   * nothing is chosen, but OK is still pressed before the dialog is destroyed.
   */
  private async add(entry: number, selected: Element): Promise<void> {
    const dialog = new AddElementsDialog({ commandStack: this.stack });
    await Promise.all([dialog.open(selected), clock.pass(MOMENT)]);
    const entries = [...document.querySelectorAll(".vekMDialog .vekMLIB")];
    const chosen = entries[entry % entries.length];
    const text = chosen?.textContent ?? "";
    // Labels begin with the service's name for the field: "NewCity of the order" gives "NewCity",
    // and fieldOf turns that into City. An entry that begins with an own name gives "Own", which
    // no field is called.
    const field = this.release.fieldOf(text.split(" ")[0]);
    if (chosen) {
      this.tell(`"${text}" is added`);
      // A field that the app shows by itself merely comes back here. It doesn't count as added, or
      // KeyUserWalk would expect it even after its row was hidden.
      if (field && !this.release.shows(field)) this.added.add(field);
      user.click(chosen);
      await clock.pass(100);
    }
    const press = [...document.querySelectorAll(".vekMDialog button")].find(({ textContent }) => textContent === "OK");
    if (press) user.click(press);
    await clock.pass(MOMENT);
    dialog.destroy();
  }

  /**
   * The commands go along with the form whose controls they were made for. Host and stack stay for
   * the next open.
   */
  close(): void {
    this.stack.removeAllCommands();
    this.container.destroy();
    this.model.destroy();
  }

  /**
   * For good: the UI area is looked up by the host, so it is destroyed before the host leaves the
   * page.
   */
  end(): void {
    this.close();
    this.stack.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
  }
}

const metadataOf = async (element: Element) =>
  new ElementDesignTimeMetadata().setData(await ElementUtil.loadDesignTimeMetadata(element));
