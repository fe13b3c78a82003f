import log from "vek.util.log";
import objects from "vek.util.objects";
import page from "./page";

type Callable = ((...values: unknown[]) => unknown) & { _vekUiLazyLoader?: boolean };
type Holder = Record<string, Callable | undefined>;

/** What the page says about synchronous loading. */
const nosync = (() => {
  const values = [page.setting("xx-nosync"), ...new URLSearchParams(page.query).getAll("vek-ui-xx-nosync")];
  if (values.some((value) => /^(true|x|X)$/.test(String(value)))) return "forbidden";
  return values.includes("warn") ? "warn" : "allowed";
})();

const isStub = (value: unknown) => typeof value === "function" && Boolean((value as Callable)._vekUiLazyLoader);
const markAsStub = (stub: Callable) => Object.assign(stub, { _vekUiLazyLoader: true });

/** The record that a dotted name stands in, and the name's last part. */
function locate(name: string): [Holder, string] {
  const dot = name.lastIndexOf(".");
  return [dot < 0 ? (globalThis as unknown as Holder) : objects.getObject(name.slice(0, dot), 0), name.slice(dot + 1)];
}

const isOnDemand = (holder: Holder, key: string) => Boolean(Object.getOwnPropertyDescriptor(holder, key)?.get);

/** Publishes stand-ins for a class and its static methods ("new" is the constructor) that load it on first use. */
function lazyRequire(givenName: string, methods?: string, givenModule?: string): void {
  if (nosync === "forbidden") {
    log.error(`[nosync] lazy stub creation ignored for '${givenName}'`);
    return;
  }
  const name = givenName.replaceAll("/", ".");
  const module = givenModule || name;
  const [holder, key] = locate(name);
  if (isOnDemand(holder, key)) return;

  const operations = (methods || "new").split(" ");
  holder[key] ||= operations.includes("new") ? constructorStub(name, module) : ({} as Callable);
  const target = holder[key] as unknown as Holder;
  for (const method of operations) {
    if (method && method !== "new") target[method] ||= methodStub(name, method, module);
  }
}

function constructorStub(name: string, module: string): Callable {
  // biome-ignore lint/complexity/useArrowFunction: it is called with `new`.
  return markAsStub(function (...values) {
    if (nosync === "warn") log.error(`[nosync] lazy stub for constructor '${name}' called`);
    else log.debug(`lazy stub for constructor '${name}' called.`);
    vek.util.require(module);
    const loaded = objects.getObject(name);
    if (isStub(loaded)) throw new Error(`lazyRequire: stub '${name}'has not been replaced by module '${module}'`);
    return Reflect.construct(loaded, values);
  });
}

function methodStub(name: string, method: string, module: string): Callable {
  return markAsStub((...values) => {
    if (nosync === "warn") log.error(`[no-sync] lazy stub for method '${name}.${method}' called`);
    else log.debug(`lazy stub for method '${name}.${method}' called.`);
    vek.util.require(module);
    const loaded = objects.getObject(name);
    if (isStub(loaded[method])) {
      throw new Error(`lazyRequire: stub '${name}.${method}' has not been replaced by loaded module '${module}'`);
    }
    return loaded[method](...values);
  });
}

export default Object.assign(lazyRequire, {
  /** Whether the class has yet to be loaded; asking does not load it. */
  _isStub(name: string): boolean {
    const dot = name.lastIndexOf(".");
    const holder = dot < 0 ? globalThis : objects.getObject(name.slice(0, dot));
    const key = name.slice(dot + 1);
    return Boolean(holder) && (isOnDemand(holder, key) || isStub(holder[key]));
  },

  /**
   * Better than a stand-in: reading the module's dotted name loads it, so whoever reads it gets the real thing.
   * @param name Another dotted name, under which the module publishes something itself.
   */
  _onDemand(module: string, name?: string): void {
    const [holder, key] = locate(name ?? module.replaceAll("/", "."));
    if (nosync === "forbidden" || Object.hasOwn(holder, key)) return;
    Object.defineProperty(holder, key, {
      configurable: true,
      get() {
        const needsRequest = nosync === "warn" && !vek.util.isResourceLoaded(`${module}.js`);
        if (needsRequest) log.error(`[nosync] '${module}' is loaded because its global name was read`);
        const value = vek.ui.require(module) ?? vek.ui.requireSync(module);
        return name ? Object.getOwnPropertyDescriptor(holder, key)?.value : value;
      },
      set: (value) =>
        Object.defineProperty(holder, key, { value, configurable: true, enumerable: true, writable: true }),
    });
  },
});
