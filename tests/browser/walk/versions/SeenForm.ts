/*
 * Reads the form as it is rendered and compares it with what the release has. Nothing is kept:
 * each getter goes through the live form again, from groups to rows to inputs to fields, so a
 * caller who needs an earlier state has to read it before the form changes or is destroyed.
 * findFault gives the first fault as a sentence, or undefined.
 */
import type SmartField from "vek/ui/comp/smartfield/SmartField";
import type Group from "vek/ui/comp/smartform/Group";
import type GroupElement from "vek/ui/comp/smartform/GroupElement";
import type SmartForm from "vek/ui/comp/smartform/SmartForm";
import type Release from "./Release";
import { type Field, labelOf } from "./Release";

/**
 * A field without a DOM element isn't on the page, so nobody sees it.
 */
const fieldsIn = (row: GroupElement) => (row.getFields() as SmartField[]).filter((field) => field.getDomRef());

/** What somebody sees of the app's form. */
export default class SeenForm {
  constructor(
    readonly form: SmartForm,
    private readonly release: Release,
  ) {}

  get groups(): Group[] {
    return this.form.getGroups() as Group[];
  }

  get rows(): GroupElement[] {
    const rows = this.groups.flatMap((group) => group.getGroupElements() as GroupElement[]);
    // Rows without a rendered field don't count, so row numbers in steps refer to visible rows
    // only.
    return rows.filter((row) => fieldsIn(row).length > 0);
  }

  get inputs(): { path: string; input: HTMLInputElement }[] {
    return this.rows.flatMap(fieldsIn).map((field) => ({
      path: pathOf(field),
      input: field.getDomRef()?.querySelector("input") as HTMLInputElement,
    }));
  }

  get fields(): Field[] {
    // An empty array makes flatMap skip a path that is no field of the release; findFault reports
    // such paths.
    return this.inputs.flatMap(({ path }) => this.release.fieldOf(path) ?? []);
  }

  fieldsOf(row: GroupElement): Field[] {
    return fieldsIn(row).flatMap((field) => this.release.fieldOf(pathOf(field)) ?? []);
  }

  /**
   * Looks like "A" Name, "B" City | "C" Region+Plant. An empty group still gets its place between
   * the bars.
   */
  get outline(): string {
    const outlineOf = (row: GroupElement) => `"${row.getLabelText()}" ${this.fieldsOf(row).join("+")}`;
    const rowsOf = (group: Group) => this.rows.filter((row) => row.getParent() === group);
    return this.groups.map((group) => rowsOf(group).map(outlineOf).join(", ")).join(" | ");
  }

  /** @param ownName What is in all names that the key user has given. */
  findFault(ownName: string): string | undefined {
    const paths = this.inputs.map(({ path }) => path);
    const missing = paths.find((path) => !this.release.fieldOf(path));
    if (missing) return `${missing} is shown, which the service doesn't have`;
    // In City, Name, City the last is at 2 but is first found at 0, so it is the second of its
    // kind.
    const twice = paths.find((path, at) => paths.indexOf(path) !== at);
    if (twice) return `${twice} is there twice`;
    // The name may consist of several texts, so it has to contain the label, not equal it. For a
    // renamed field that is the new label.
    const isNamed = (name: string, path: string) => name.includes(labelOf(path)) || name.includes(ownName);
    const nameless = this.inputs.find(({ path, input }) => !isNamed(nameOf(input), path));
    return nameless && `${nameless.path} is called "${nameOf(nameless.input)}"`;
  }
}

/**
 * Only the first part of the binding counts, and an unbound field gives an empty path.
 */
const pathOf = (field: SmartField) => field.getBindingInfo("value")?.parts?.[0]?.path ?? "";

/** What screen readers say. */
function nameOf(input: HTMLInputElement): string {
  // Labels of the input count only if aria-labelledby has no ids. Ids without an element add
  // nothing to the name.
  const ids = input.getAttribute("aria-labelledby")?.split(" ") ?? [];
  const nodes = ids.length ? ids.map((id) => document.getElementById(id)) : [...(input.labels ?? [])];
  return [input.ariaLabel, ...nodes.map((node) => node?.textContent)].filter(Boolean).join(" ");
}
