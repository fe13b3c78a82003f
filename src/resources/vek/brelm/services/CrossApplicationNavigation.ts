/*
 * Tells an app which intents can be opened, builds links to them and goes there, all through the
 * hash. Links and navigation share one path, which may store a selection as a state and name its
 * key in the address. Questions are answered by promises, links at once.
 */
import type Component from "vek/ui/core/Component";
import addressHash from "vek/ui/core/routing/addressHash";
import type { SelectionVariantRecord } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import jQuery from "vek/ui/thirdparty/jquery";
import AppState from "../AppState";
import catalog from "../catalog";
import shellHash, { type Navigation } from "../shellHash";

export type CrossApplicationNavigation = typeof service;

const service = {
  isIntentSupported(intents: string[]): JQuery.Promise<Record<string, { supported: boolean }>> {
    return later(() => Object.fromEntries(intents.map((intent) => [intent, supportOf(intent)])));
  },

  isNavigationSupported(navigations: Navigation[], _component?: Component): JQuery.Promise<{ supported: boolean }[]> {
    return later(() => navigations.map(({ target }) => supportOf(shellHash.write({ target }))));
  },

  hrefForExternal(navigation: Navigation): string {
    return `#${shellHash.write(withSelectionAsState(navigation))}`;
  },

  /** An app that has been left meanwhile leads nowhere. */
  toExternal(navigation: Navigation, component?: Component): void {
    // The href starts with "#", which the address hash is set without.
    if (!component?.bIsDestroyed) addressHash.set(service.hrefForExternal(navigation).slice(1));
  },

  createEmptyAppState: (_component?: Component): AppState => new AppState(),

  getAppState: (_component: Component | undefined, key: string): JQuery.Promise<AppState> =>
    later(() => new AppState(key)),

  getStartupAppState(component: Component): JQuery.Promise<AppState> {
    // Startup parameters are lists, hence the first value. Without one, the state is created just
    // as an empty one is.
    return later(() => new AppState(component.getComponentData()?.[shellHash.STATE]?.[0]));
  },
};

function supportOf(hash: string): { supported: boolean } {
  const intent = shellHash.parse(hash);
  // Context and parameters don't count: "SalesOrder-manage?id=1" is looked up as
  // "SalesOrder-manage".
  return { supported: Boolean(intent && catalog.has(`${intent.semanticObject}-${intent.action}`)) };
}

/** Parameters may be a whole selection variant: that travels as a state, and its single values in the address too. */
function withSelectionAsState(navigation: Navigation): Navigation {
  const selectionVariant: SelectionVariantRecord = navigation.params ?? {};
  const { SelectOptions, Parameters = [] } = selectionVariant;
  if (!Array.isArray(SelectOptions)) return navigation;
  const state = new AppState();
  state.setData({ selectionVariant });
  state.save();
  // Only a property with exactly one including "EQ" range can be written as name=value. One range
  // I/EQ/"1000" gives "1000"; two ranges, an excluding one or none give nothing here, and stay in
  // the state alone.
  const singles = SelectOptions.flatMap(({ PropertyName, Ranges: [range, ...others] = [] }) =>
    !others.length && range?.Sign === "I" && range.Option === "EQ" ? [[PropertyName, range.Low]] : [],
  );
  // Parameters come last, so they win over a select option of the same name.
  const params = Object.fromEntries([...singles, ...Parameters.map((one) => [one.PropertyName, one.PropertyValue])]);
  return { ...navigation, params, appStateKey: navigation.appStateKey ?? state.getKey() };
}

/** Answers after the call has returned, as a shell with a server behind it does. */
function later<Answer>(answer: () => Answer): JQuery.Promise<Answer> {
  const result = jQuery.Deferred<Answer>();
  // Running `answer` inside `then` turns an error it throws into a rejection, instead of throwing
  // at the caller.
  Promise.resolve().then(answer).then(result.resolve, result.reject);
  return result.promise();
}

export default service;
