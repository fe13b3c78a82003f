// biome-ignore-all lint/suspicious/noExplicitAny: each type of preprocessor works on a source of its own kind.
import log from "vek.util.log";

export interface ViewInfo {
  /** Names the run in messages. */
  caller: string;
  name?: string;
  id?: string;
  componentId?: string;
  sync?: boolean;
  _supportInfo?: (record: { context?: unknown; env: object }) => unknown;
}

type Process = (source: any, info: ViewInfo, settings: Record<string, any>) => unknown;
/** A function, an object with `process`, or the dotted name of a module that exports either. */
export type Preprocessor = string | Process | { process: Process; getCacheKey?(info: ViewInfo): unknown };

export interface Registration {
  preprocessor: Preprocessor;
  syncSupport?: boolean;
  /** Runs only for views whose settings have an entry of its type. */
  onDemand?: boolean;
  settings?: Record<string, any>;
}

/** The view setting `preprocessors`: by type, the settings of one run or of several. */
export type Requests = Record<string, Record<string, any> | Record<string, any>[] | undefined>;

/** By view type, then by preprocessor type. */
const registry: Record<string, Record<string, Registration[]>> = {};

/** Knows who wants a say in the sources of views, and gives it to them. */
const viewPreprocessors = {
  registry,

  /** The settings may stand in the place of `onDemand`. */
  register(
    type: string,
    preprocessor: Preprocessor,
    viewType: string,
    syncSupport?: boolean,
    onDemand?: boolean | object,
    settings?: object,
  ): void {
    registry[viewType] ??= {};
    registry[viewType][type] ??= [];
    const list = registry[viewType][type];
    if (onDemand === true && list.some((known) => known.onDemand)) {
      log.error(`The on-demand preprocessor of the type "${type}" has been registered already`, viewType);
      return;
    }
    const given = typeof onDemand === "object" ? onDemand : settings;
    list.push({ preprocessor, syncSupport, onDemand: onDemand === true, settings: given });
  },

  /** Those that the view asks for, then those registered for all views. */
  select(viewType: string, type: string, requests?: Requests): Registration[] {
    const registered = registry[viewType]?.[type] ?? [];
    const standard = registered.find(({ onDemand }) => onDemand);
    const requested = [requests?.[type] ?? []].flat().flatMap((settings): Registration[] => {
      const { preprocessor, syncSupport } = settings;
      if (preprocessor) return [{ preprocessor, syncSupport, settings }];
      return standard
        ? [{ ...standard, settings: standard.settings ? { ...standard.settings, ...settings } : settings }]
        : [];
    });
    return [...requested, ...registered.filter(({ onDemand }) => !onDemand)];
  },

  runSync<Source>(selected: Registration[], source: Source, info: ViewInfo): Source {
    return selected
      .filter(({ syncSupport }) => syncSupport !== false)
      .reduce((current, registration) => {
        const result = call(registration, current, info);
        if (result instanceof Promise) throw new Error(`${info.caller}: a preprocessor needs an asynchronous view`);
        return result ?? current;
      }, source);
  },

  async run<Source>(selected: Registration[], source: Source, info: ViewInfo): Promise<Source> {
    let current = source;
    for (const registration of selected) {
      if (typeof registration.preprocessor === "string") await vek.ui.requireAsync(moduleOf(registration.preprocessor));
      current = (await call(registration, current, info)) ?? current;
    }
    return current;
  },

  /** What, beside the source, the results of a view type's preprocessors depend on. */
  cacheKeys: (viewType: string, info: ViewInfo): unknown[] =>
    Object.values(registry[viewType] ?? {})
      .flat()
      .flatMap(({ preprocessor }) => {
        const found: any = typeof preprocessor === "string" ? vek.ui.require(moduleOf(preprocessor)) : preprocessor;
        return found?.getCacheKey ? [found.getCacheKey(info)] : [];
      }),
};

const moduleOf = (name: string) => vek.util.getResourceName(name, "");

function call({ preprocessor, settings = {} }: Registration, source: unknown, info: ViewInfo): any {
  const found: any = typeof preprocessor === "string" ? vek.ui.requireSync(moduleOf(preprocessor)) : preprocessor;
  return found.process ? found.process(source, info, settings) : found(source, info, settings);
}

export default viewPreprocessors;
