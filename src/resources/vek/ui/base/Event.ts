// biome-ignore-all lint/suspicious/noExplicitAny: events carry any parameters and come from any source.
import type { Parameters } from "./accessors";
import defineClass, { type Declared, type EventsOf } from "./defineClass";
import BaseObject from "./Object";

/** What listeners get; the parameters are those that the event's metadata declares. */
export interface VekEvent<Values = any, Source = any> {
  readonly mParameters: Values;
  getId(): string;
  getSource(): Source;
  getParameters(): Values;
  getParameter<Name extends keyof Values>(name: Name): Values[Name];
  preventDefault(): void;
  cancelBubble(): void;
}

/** What a handler of the event gets: `onSearch(event: EventOf<SearchField, "search">)`. */
export type EventOf<Source, Name extends EventName<Source>> = VekEvent<ValuesOf<Source, Name>, Source>;
/** Where a subclass has added parameters to an inherited event, its attach operation has two types, and only one is found. */
type ValuesOf<Source, Name extends string> = Name extends keyof EventsOf<Source>
  ? Parameters<EventsOf<Source>[Name]>
  : HandlerArguments<Source[`attach${Capitalize<Name>}` & keyof Source]>;
type EventName<Source> = {
  [K in keyof Source]: K extends `attach${infer Name}` ? Uncapitalize<Name> : never;
}[keyof Source];
type HandlerArguments<Attach> = Attach extends (...args: infer Args) => any ? ValuesIn<Args> : never;
type ValuesIn<Args> = Args extends [(event: VekEvent<infer Values>) => void, ...any] ? Values : never;

interface Event extends Declared<typeof Event> {
  sId: string;
  oSource: any;
  mParameters: any;
  bPreventDefault: boolean;
  bCancelBubble: boolean;
}

/** One firing of an event. Listeners may keep it. */
const Event = defineClass("vek.ui.base.Event").extends(
  BaseObject,
  {},
  {
    constructor: function (this: Event, id: string, source: object, parameters?: object | null) {
      BaseObject.call(this);
      this.sId = id;
      this.oSource = source;
      this.mParameters = parameters ?? {};
      this.bPreventDefault = false;
      this.bCancelBubble = false;
    },

    getId(): string {
      return this.sId;
    },

    getSource(): any {
      return this.oSource;
    },

    getParameters(): any {
      return this.mParameters;
    },

    getParameter(name: PropertyKey): any {
      return this.mParameters[name];
    },

    preventDefault(): void {
      this.bPreventDefault = true;
    },

    /** Keeps a bubbling event from reaching further parents. */
    cancelBubble(): void {
      this.bCancelBubble = true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.base.Event": Event;
  }
}

export default Event;
