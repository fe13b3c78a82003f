import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Form from "../Form";
import type FormContainer from "../FormContainer";
import type FormLayout from "../FormLayout";
import Panel from "../ResponsiveGridLayoutPanel";

interface Holder extends Control {
  getContent(): Control[];
  addContent(control: Control): unknown;
  removeAllContent(): unknown;
}

interface Makers<Body, Main> {
  /** What follows the id of the group or the form in the id of its control. */
  suffix: string;
  body(id: string, group: FormContainer): Body;
  main(id: string): Main;
}

/**
 * The inner controls of a responsive form layout. Each visible group has a body for its rows and, if it has a header, a
 * panel around that; the outer of the two is its item. A main control places the items.
 */
export default class GroupItems<Body extends Control, Main extends Holder> {
  main: Main | undefined;
  isMainUsed = false;
  private readonly entries = new Map<FormContainer, { panel?: Panel; body: Body }>();

  constructor(
    private readonly layout: FormLayout,
    private readonly makers: Makers<Body, Main>,
  ) {}

  panelOf(group: FormContainer): Panel | undefined {
    return this.entries.get(group)?.panel;
  }

  bodyOf(group: FormContainer): Body | undefined {
    return this.entries.get(group)?.body;
  }

  itemOf(group: FormContainer): Control | undefined {
    return this.panelOf(group) ?? this.bodyOf(group);
  }

  groupOf(item: Control): FormContainer | undefined {
    return [...this.entries.keys()].find((group) => this.itemOf(group) === item);
  }

  bodies(): Body[] {
    return [...this.entries.values()].map(({ body }) => body);
  }

  /** What the layout has to draw. */
  root(form: Form): Control | undefined {
    const [first] = form._getVisibleContainers();
    return first && (this.isMainUsed ? this.main : this.itemOf(first));
  }

  /** Brings the controls in line with the form's groups. */
  update(form: Form, isMainUsed: boolean): void {
    const groups = form._getVisibleContainers();
    if (isMainUsed && (!this.main || this.main.bIsDestroyed)) {
      this.main = this.makers.main(claim(form.getId() + this.makers.suffix));
      this.main.setParent(this.layout);
    }
    for (const group of form.getFormContainers()) group._checkProperties();
    for (const [group, { body }] of this.entries) if (!groups.includes(group) || body.bIsDestroyed) this.drop(group);
    const items = groups.map((group) => this.updateGroup(group));
    this.isMainUsed = isMainUsed;
    if (!isMainUsed || !this.main) {
      for (const item of items) if (item.getParent() !== this.layout) item.setParent(this.layout);
      return;
    }
    const held = this.main.getContent();
    if (held.length === items.length && held.every((item, index) => item === items[index])) return;
    this.main.removeAllContent();
    for (const item of items) this.main.addContent(item);
  }

  private updateGroup(group: FormContainer): Control {
    const entry = this.entries.get(group) ?? {
      body: this.makers.body(claim(group.getId() + this.makers.suffix), group),
    };
    this.entries.set(group, entry);
    if (group.getToolbar() || group.getTitle() || group.getExpandable()) {
      const settings = { container: group, layout: this.layout, content: entry.body };
      entry.panel ??= new Panel(claim(`${group.getId()}---Panel`), settings);
    } else if (entry.panel) {
      entry.panel.setContent(null).destroy();
      entry.panel = undefined;
    }
    return entry.panel ?? entry.body;
  }

  private drop(group: FormContainer): void {
    this.bodyOf(group)?.destroy();
    this.panelOf(group)?.destroy();
    this.entries.delete(group);
  }

  destroy(): void {
    for (const group of this.entries.keys()) this.drop(group);
    this.main?.destroy();
  }
}

/** A group or a form that had another layout before still has that one's control under the id. */
function claim(id: string): string {
  ElementRegistry.byId(id)?.destroy();
  return id;
}
