// biome-ignore-all lint/suspicious/noExplicitAny: each change handler decides what a change's content is.
import type { Selector } from "./changeHandler/JsControlTreeModifier";

/** A change as it is stored. */
export interface ChangeDefinition {
  changeType: string;
  /** The control that the change is applied to. */
  selector?: Selector;
  content: Record<string, any>;
  texts?: Record<string, { value: string; type: string }>;
  layer?: string;
  namespace?: string;
  fileName?: string;
  fileType?: string;
  packageName?: string;
}

/** One adaptation of an app's controls. */
export default class Change {
  private readonly definition: ChangeDefinition;

  constructor(definition: Omit<ChangeDefinition, "content"> & Partial<ChangeDefinition>) {
    this.definition = Object.assign(definition, { content: definition.content ?? {} });
  }

  getDefinition(): ChangeDefinition {
    return this.definition;
  }

  getChangeType(): string {
    return this.definition.changeType;
  }

  getSelector(): Selector | undefined {
    return this.definition.selector;
  }

  getContent(): Record<string, any> {
    return this.definition.content;
  }
}
