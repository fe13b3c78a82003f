// Types only: what models and bindings share.
import type { VekEvent } from "vek/ui/base/Event";
import type Context from "./Context";
import type Filter from "./Filter";
import type Sorter from "./Sorter";

// biome-ignore lint/suspicious/noExplicitAny: a model holds whatever an application puts into it.
export type Value = any;

export type Values = Record<string, Value>;
export type MaybeContext = Context | null | undefined;
export type Sorters = Sorter | Sorter[] | null | undefined;
export type Filters = Filter | Filter[] | null | undefined;
export type Handler<Parameters = Values> = (event: VekEvent<Parameters>) => unknown;

/** The arguments of an event's attach operation: data for the handler may come first. */
export type Registration<Parameters = Values> =
  [handler: Handler<Parameters>, listener?: object] | [data: unknown, handler: Handler<Parameters>, listener?: object];

/** The attach and detach operations of the events with the given capitalised names. */
export type Listenable<Name extends string, Parameters = Values> = Record<
  `attach${Name}`,
  <This>(this: This, ...registration: Registration<Parameters>) => This
> &
  Record<`detach${Name}`, <This>(this: This, handler: Handler<Parameters>, listener?: object) => This>;

export type Fireable<Name extends string> = Record<`fire${Name}`, <This>(this: This, parameters?: Values) => This>;
