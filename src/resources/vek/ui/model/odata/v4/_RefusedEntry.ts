import Message from "vek/ui/core/message/Message";
import type { Value } from "../../types";
import type { Change } from "./lib/_Changes";
import Helper, { type ODataError } from "./lib/_Helper";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** What the service has refused of the value that a binding shows, entered by way of this binding or of any other. */
export default class RefusedEntry {
  /** An edit was refused before it could become one of the entity's. */
  isLost = false;
  /** An edit that nobody will send again, and why the service has refused it. Its field is marked while it shows that. */
  private marked?: { value: Value; message: Message };

  constructor(private readonly binding: ODataPropertyBinding) {}

  get isThere(): boolean {
    return this.isLost || !!this.change;
  }

  /** Of the entity. */
  get change(): Change | undefined {
    const { place } = this;
    const edit = place && this.binding.oModel.oRequestor.changes.editAt(place);
    return edit?.state === "refused" ? edit : undefined;
  }

  get reason(): Message | undefined {
    const { binding, marked, place } = this;
    if (marked && marked.value === binding.vValue) return marked.message;
    return place ? binding.oModel.oRequestor.changes.marks.at(place, binding) : undefined;
  }

  mark(value: Value, error: ODataError): void {
    this.marked = { value, message: new Message({ message: Helper.reasonOf(error), type: "Error" }) };
    this.binding.getDataState();
    this.binding.checkDataState();
  }

  forget(): void {
    this.isLost = false;
    this.marked = undefined;
  }

  private get place() {
    return this.binding.oContext && this.binding._oWay.place;
  }
}
