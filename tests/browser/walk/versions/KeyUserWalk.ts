import "vek/ui/fl/library";
import type Group from "vek/ui/comp/smartform/Group";
import type SmartForm from "vek/ui/comp/smartform/SmartForm";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import ElementUtil from "vek/ui/dt/ElementUtil";
import LocalStore from "vek/ui/fl/local/LocalStore";
import startChanges from "vek/ui/fl/startChanges";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ChangeKeeper from "vek/ui/rta/authoring/ChangeKeeper";
import type BaseCommand from "vek/ui/rta/command/BaseCommand";
import CommandFactory from "vek/ui/rta/command/CommandFactory";
import moveRow from "vek/ui/rta/command/moveRow";
import Stack from "vek/ui/rta/command/Stack";
import AddElementsDialog from "vek/ui/rta/ui/AddElementsDialog";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import type { Start, Step } from "./keyUserSteps";
import Release, { CHANGES, type Field } from "./Release";
import SeenForm from "./SeenForm";

const ROOT = "/odata/adapted/";
/** Long enough for a dialog, and for the service. */
const MOMENT = 1000;
const OWN_NAME = "Own name";
const MOST_GROUPED_FIELDS = 3;

const App = UIComponent.extend("walk.versions.Component", {
  metadata: { manifest: { "vek.app": { id: "walk.versions", type: "application", title: "Orders" } } },
  createContent(this: UIComponent) {
    const { model, view, async } = this.getComponentData() as { model: ODataModel; view: string; async: boolean };
    this.setModel(model);
    const content = vek.ui.view({ type: "XML", id: this.createId("view"), viewContent: view, async });
    return content.bindElement("/Orders('1')");
  },
}) as unknown as new (
  settings: object,
) => UIComponent;

/** A key user who adapts an app's form, and works with it, while the app and its service get one version after another. */
export default class KeyUserWalk {
  private readonly network = new Network(ROOT);
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly release = new Release();
  readonly story: string[] = [];
  private readonly stack = new Stack();
  /** What the app didn't have in its form then. */
  private readonly added = new Set<Field>();
  private readonly hidden = new Set<Field>();
  private order: Record<string, string> = {};
  private model!: ODataModel;
  private container!: ComponentContainer;
  private seen!: SeenForm;
  private count = 0;

  /** @returns The story, if it ends in a fault. */
  static take(steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new KeyUserWalk(), steps);
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await this.open("sync");
    for (const step of steps) {
      const fault = (await this.carryOut(step)) ?? this.seen.findFault(OWN_NAME);
      const { outline } = this.seen;
      if (!this.story.includes(outline, -2)) this.story.push(outline);
      if (fault) return fault;
    }
    return undefined;
  }

  private async open(start: Start): Promise<void> {
    const root = `${ROOT}${crypto.randomUUID()}/`;
    const { service, order } = this.release.startService(root);
    this.order = order;
    this.network.connect(
      { handle: (request) => service.handle({ ...request, url: request.url.replace(/^[\w-]{36}\//, "") }) },
      { onCarriedOut: () => () => {}, onFailed() {} },
    );
    this.model = new ODataModel(root, { defaultBindingMode: "TwoWay" });
    if (start === "ahead") await startChanges.readAhead("walk.versions.Component");
    const componentData = { model: this.model, view: this.release.view, async: start === "async" };
    this.container = new ComponentContainer({ component: new App({ componentData }) }).placeAt(this.host);
    await clock.pass(MOMENT);
    const view = this.container.getComponentInstance()?.getRootControl() as View;
    this.seen = new SeenForm(view.byId("form") as SmartForm, this.release);
  }

  private async carryOut(step: Step): Promise<string | undefined> {
    const { stack, seen } = this;
    const { form, groups, rows } = seen;
    const row = "row" in step ? rows[step.row % rows.length] : undefined;
    const tell = (text: string) => this.story.push(text);
    switch (step.do) {
      case "hide":
        if (!row) return;
        tell(`${seen.fieldsOf(row)} is hidden`);
        for (const field of seen.fieldsOf(row)) this.hidden.add(field);
        this.execute(CommandFactory.getCommandFor(row, "Hide"));
        break;
      case "remove":
        if (!groups[step.group].getVisible()) return;
        tell(`group ${step.group} is removed`);
        this.execute(CommandFactory.getCommandFor(groups[step.group], "Hide"));
        break;
      case "ungroup":
        if (!row || row.getFields().length < 2) return;
        tell(`${seen.fieldsOf(row)} is ungrouped`);
        this.execute(CommandFactory.getCommandFor(row, "Ungroup", { smartForm: form }));
        break;
      case "group": {
        const other = rows[step.other % rows.length];
        if (!row || row === other || [row, other].flatMap((one) => one.getFields()).length > MOST_GROUPED_FIELDS)
          return;
        tell(`${seen.fieldsOf(row)} is grouped with ${seen.fieldsOf(other)}`);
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
        if (!stack[step.do === "undo" ? "canUndo" : "canRedo"]()) return;
        tell(step.do);
        stack[step.do]();
        break;
      case "publish":
        tell("all is published");
        await Promise.all([new ChangeKeeper(form).transport(stack), clock.pass(MOMENT)]);
        break;
      case "enter":
        return this.enter(step.row);
      case "restart":
        return this.restart(step);
    }
    await clock.pass(MOMENT);
    return undefined;
  }

  private execute(command: BaseCommand | undefined): void {
    if (command) this.stack.pushAndExecute(command);
  }

  private async add(entry: number, selected: Element): Promise<void> {
    const dialog = new AddElementsDialog({ commandStack: this.stack });
    await Promise.all([dialog.open(selected), clock.pass(MOMENT)]);
    const entries = [...document.querySelectorAll(".vekMDialog .vekMLIB")];
    const chosen = entries[entry % entries.length];
    const text = chosen?.textContent ?? "";
    const field = this.release.fieldOf(text.split(" ")[0]);
    if (chosen) {
      this.story.push(`"${text}" is added`);
      if (field && !this.release.shows(field)) this.added.add(field);
      user.click(chosen);
      await clock.pass(100);
    }
    const press = [...document.querySelectorAll(".vekMDialog button")].find(({ textContent }) => textContent === "OK");
    if (press) user.click(press);
    await clock.pass(MOMENT);
    dialog.destroy();
  }

  private async enter(at: number): Promise<string | undefined> {
    const { inputs } = this.seen;
    if (!inputs.length) return undefined;
    const { input, path } = inputs[at % inputs.length];
    const text = `Text ${++this.count}`;
    this.story.push(`"${text}" is entered as ${path}`);
    user.replace(input, text);
    user.leave();
    await clock.pass(100);
    this.model.submitChanges();
    await clock.pass(MOMENT);
    return this.order[path] === text ? undefined : `the service has "${this.order[path]}" as ${path}`;
  }

  private async restart({ start, update }: Extract<Step, { do: "restart" }>): Promise<string | undefined> {
    const { release, seen, stack } = this;
    await Promise.all([new ChangeKeeper(seen.form).save(stack), clock.pass(MOMENT)]);
    const [fields, outline] = [seen.fields, seen.outline];
    const names = fields.map((field) => release.nameOf(field));
    const isNew = update && !release.hasHad(update.field);
    if (update) release.change(update.field, update.change);
    this.story.push(update ? `${CHANGES[update.change]} ${update.field}; ${start} start` : `${start} start`);
    this.close();
    await this.open(start);
    if (!update) return this.seen.outline === outline ? undefined : `the page has shown ${outline}`;
    const isStill = (field: Field, at: number) => release.shows(field) || names[at] === release.nameOf(field);
    const lost = this.findLost(fields.filter(isStill));
    return lost ?? (isNew ? this.findUnseen(update.field) : undefined);
  }

  /** A row or group that the user has removed takes along what the app puts there, but not what she has added herself. */
  private isRemoved(field: Field): boolean {
    const { release } = this;
    if (this.added.has(field)) return false;
    if (!release.shows(field) || this.seen.groups.some((group) => !group.getVisible())) return true;
    return [field, ...release.besides(field)].some((one) => this.hidden.has(one));
  }

  private findLost(former: Field[]): string | undefined {
    const { fields } = this.seen;
    const lost = former.find((field) => !fields.includes(field) && !this.isRemoved(field));
    return lost && `${lost} is no longer there`;
  }

  /** What the app puts beside fields that are there. */
  private findUnseen(field: Field): string | undefined {
    const { fields } = this.seen;
    const besides = this.release.besides(field);
    const isExpected =
      this.release.shows(field) &&
      besides.length > 0 &&
      besides.every((one) => fields.includes(one)) &&
      !this.isRemoved(field);
    return isExpected && !fields.includes(field) ? `${field} is not there beside ${besides}` : undefined;
  }

  private close(): void {
    this.stack.removeAllCommands();
    this.container.destroy();
    this.model.destroy();
  }

  async end(): Promise<void> {
    user.leave();
    this.close();
    this.stack.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    await clock.pass(MOMENT);
    this.network.close();
    LocalStore.deleteChanges();
  }
}

const metadataOf = async (element: Element) =>
  new ElementDesignTimeMetadata().setData(await ElementUtil.loadDesignTimeMetadata(element));
