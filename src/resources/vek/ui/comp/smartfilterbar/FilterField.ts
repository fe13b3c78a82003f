import Label from "vek/m/Label";
import type Control from "vek/ui/core/Control";
import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type Filter from "vek/ui/model/Filter";
import type { Property } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import getText from "../getText";
import describeProperty, { type Description } from "../metadata/describeProperty";
import ValueSource from "../metadata/ValueSource";
import type { Link } from "../metadata/valueListOf";
import type editorFor from "./filterEditors";
import type { Client, CreateEditor, FilterEditor } from "./filterEditors";
import ranges from "./ranges";

/** The filter bar, as its fields see it. */
export interface Bar {
  id: string;
  model: ODataModel;
  /** Takes a control as its child. */
  adopt(control: Control): void;
  onChange(): void;
  onTexts(): void;
  /** What another field asks of the entries of a value list. */
  filterFor(link: Link): Filter | undefined;
}

/** The conditions on one property. Its controls are made when the field is first shown. */
export default class FilterField {
  readonly description: Description;
  readonly isMandatory: boolean;
  private readonly bar: Bar;
  private readonly client: Client;
  private list: Range[] = [];
  private applied: Range[] = [];
  private label?: Label;
  private editor?: FilterEditor & { madeBy: CreateEditor };
  private refusal?: string;
  private answer?: Promise<unknown>;
  /** How often the conditions have been set from outside. */
  private settings = 0;

  constructor(property: Property, isMandatory: boolean, bar: Bar) {
    const isNullable = property.nullable !== "false";
    const description = { ...describeProperty({ ...property, nullable: "true" }), isNullable };
    const { valueList } = description;
    const source = valueList && new ValueSource(bar.model, valueList, description, bar.filterFor);
    this.description = description;
    this.isMandatory = isMandatory;
    this.bar = bar;
    this.client = {
      id: `${bar.id}-filter-${property.name.replace(/\W/g, (letter) => `.${letter.codePointAt(0)}`)}`,
      description,
      source,
      isSingle: property["vek:filter-restriction"] === "single-value",
      getRanges: () => this.list,
      textOf: (range) => ranges.format(range, description, source && ((value) => source.textOf(value))),
      onChange: (list) => this.take(list),
      onRefusal: (message) => this.refuse(message),
      remember: () => {
        const { settings } = this;
        return () => settings === this.settings;
      },
      onWait: (answer) => this.wait(answer),
      onTexts: () => this.showTexts(),
    };
  }

  get name(): string {
    return this.description.name;
  }

  get ranges(): Range[] {
    return this.list;
  }

  /** What was searched with last. */
  get appliedRanges(): Range[] {
    return this.applied;
  }

  apply(): void {
    this.applied = this.list;
  }

  get isRefused(): boolean {
    return Boolean(this.refusal);
  }

  /** Until this ends, it is not known what the user has entered. */
  get isWaitingFor(): Promise<unknown> | undefined {
    return this.answer;
  }

  /** Ranges that don't fit the property's type are left out. */
  setRanges(given: Range[]): void {
    this.list = given.filter((range) => ranges.isUsable(range, this.description));
    if (this.list.length < given.length) log.warning(`A condition on ${this.name} does not fit and is left out`);
    this.learnTexts();
    this.settings++;
    this.answer = undefined;
    if (!this.editor) return;
    this.editor.forget?.();
    this.refuse();
    this.editor.control.setValue("");
    this.fitEditor().show(this.list);
  }

  /** The value list may depend on another field. */
  followList(): void {
    if (!this.client.source?.isOutdated) return;
    this.editor?.reload?.();
    this.learnTexts();
  }

  /** The same conditions have other texts now. */
  followLanguage(): void {
    this.description.type._handleLocalizationChange?.();
    this.editor?.reload?.();
    this.showTexts();
  }

  /** What the field asks of another property, of which it is about the same. */
  filterFor(name: string): Filter | undefined {
    return this.list.length ? ranges.toFilter(this.list, { ...this.description, name }) : undefined;
  }

  getFilter(): Filter {
    return ranges.toFilter(this.applied, this.description);
  }

  /** Whether its text consists of values from its value list. */
  get hasOnlyNames(): boolean {
    const isName = (range: Range) => ranges.isSingleValue(range) && range.Low !== "";
    return this.description.kind === "text" && !!this.client.source && this.list.every(isName);
  }

  getText(): string {
    return this.list.map(this.client.textOf).join(", ");
  }

  /** The label and the editor. */
  getControls(): Control[] {
    const { control } = this.editor ?? this.fitEditor();
    return [this.label as Label, control];
  }

  destroy(): void {
    this.editor?.control.destroy();
    this.label?.destroy();
  }

  /** Takes in what is half typed. */
  commit(): void {
    this.editor?.commit?.();
  }

  /** Marks the field unless it can be searched with. */
  check(): boolean {
    const isMissing = this.isMandatory && !this.list.length && !this.answer;
    if (isMissing) this.getControls();
    this.showState(this.refusal ?? (isMissing ? getText("FILTER_MANDATORY") : undefined));
    return !this.refusal && !isMissing && !this.answer;
  }

  private learnTexts(): void {
    const { source, onTexts } = this.client;
    const values = this.list.flatMap(({ Low, High }) => [Low, High ?? ""]);
    if (values.length) source?.follow(values, onTexts);
  }

  private fitEditor(): FilterEditor {
    // Only now: a bar that is folded away, as on phones, needs none of the many controls behind it.
    const choose = vek.ui.requireSync("vek/ui/comp/smartfilterbar/filterEditors") as typeof editorFor;
    const madeBy = choose(this.client, this.list);
    if (this.editor?.madeBy === madeBy) return this.editor;
    this.editor?.control.destroy();
    this.editor = { ...madeBy(this.client), madeBy };
    this.editor.show(this.list);
    this.label ??= new Label({ required: this.isMandatory }).setText(this.description.label);
    this.label.setLabelFor(this.editor.control);
    for (const control of this.getControls()) this.bar.adopt(control);
    return this.editor;
  }

  private take(list: Range[]): void {
    const isNews = JSON.stringify(list) !== JSON.stringify(this.list);
    this.list = list;
    this.refuse();
    if (isNews) this.bar.onChange();
  }

  private wait(answer: Promise<unknown>): void {
    const all = Promise.all([this.answer, answer]).then(() => {
      if (this.answer === all) this.answer = undefined;
    });
    this.answer = all;
  }

  private refuse(message?: string): void {
    this.refusal = message;
    this.showState(message);
  }

  private showState(message?: string): void {
    this.editor?.control.setValueState(message ? "Error" : "None").setValueStateText(message);
  }

  private showTexts(): void {
    if (!this.list.length || this.editor?.control.bIsDestroyed) return;
    if (this.editor) this.fitEditor().show(this.list);
    this.bar.onTexts();
  }
}
