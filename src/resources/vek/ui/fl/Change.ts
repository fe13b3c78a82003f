// biome-ignore-all lint/suspicious/noExplicitAny: each change handler decides what a change's content is.
import type { Selector } from "./changeHandler/JsControlTreeModifier";

/** What a tool says about a change. The handler of its type knows the further fields, and makes the content of them. */
export interface ChangeRecord {
  changeType: string;
  selector?: { id: string; type?: string };
  [field: string]: any;
}

/** A change as it is stored. */
export interface ChangeDefinition {
  changeType: string;
  /** The control that the change is applied to. */
  selector?: Selector;
  /** The view whose start applies the change. Without one, the component's start does. */
  viewSelector?: Selector;
  content: Record<string, any>;
  texts?: Record<string, { value: string; type: string }>;
  /** The class name of the app's component. */
  reference?: string;
  /** Changes build on each other, so those of a layer are applied in this order. */
  position?: number;
  /** For one of several changes that belong together: what they share, and how many they are. */
  step?: { id: string; size: number };
  /** The steps that could not be applied when this was made. It builds on a page without them, also in later versions. */
  without?: string[];
  layer?: string;
  namespace?: string;
  fileName?: string;
  fileType?: string;
  packageName?: string;
}

type Given = Omit<ChangeDefinition, "content"> & Partial<ChangeDefinition>;

/** One adaptation of an app's controls. */
export default class Change {
  /** The package of a change that has been neither published nor transported. */
  static readonly LOCAL_PACKAGE = "$TMP";

  /** For a change that was loaded: the id that its control has in the running app. */
  selector?: { id: string };
  /** The transport that is to carry the change's deletion. */
  request?: string;
  private definition!: ChangeDefinition;

  constructor(definition: Given) {
    this.setResponse(definition);
  }

  /** Takes the definition as the store now has it. */
  setResponse(definition: Given): void {
    this.definition = Object.assign(definition, { content: definition.content ?? {} });
  }

  getDefinition(): ChangeDefinition {
    return this.definition;
  }

  getId(): string {
    return this.definition.fileName ?? "";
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

  /** One without a layer is a key user's. */
  getLayer(): string {
    return this.definition.layer ?? "CUSTOMER";
  }

  getPackage(): string | undefined {
    return this.definition.packageName;
  }
}
