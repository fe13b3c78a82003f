import isolate from "vek/ui/util/isolate";

export interface CorePlugin {
  /** `onInit`: the Core is just starting; otherwise the plug-in came later. */
  startPlugin?(core: ReturnType<VekUi["getCore"]>, onInit?: boolean): void;
  stopPlugin?(core: ReturnType<VekUi["getCore"]>): void;
}

interface Plugins {
  /** Starts the plug-in with the Core, or at once when that has happened. */
  registerPlugin(plugin: CorePlugin): void;
  unregisterPlugin(plugin: CorePlugin): void;
  startPlugins(): void;
  stopPlugins(): void;
}

const registered = new Set<CorePlugin>();
let areStarted = false;

const plugins: Plugins = {
  registerPlugin(plugin) {
    if (!plugin || registered.has(plugin)) return;
    registered.add(plugin);
    if (areStarted) plugin.startPlugin?.(vek.ui.getCore());
  },

  unregisterPlugin(plugin) {
    if (registered.delete(plugin) && areStarted) plugin.stopPlugin?.(vek.ui.getCore());
  },

  startPlugins() {
    // The loop also reaches plug-ins that others register while they start.
    for (const plugin of registered) isolate(() => plugin.startPlugin?.(vek.ui.getCore(), true));
    areStarted = true;
  },

  stopPlugins() {
    areStarted = false;
    for (const plugin of registered) isolate(() => plugin.stopPlugin?.(vek.ui.getCore()));
  },
};

export default plugins;
